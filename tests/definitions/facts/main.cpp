// class_facts: writes what the rows of the classes say, for scripts/class-reference.
#include "designer/base/texts/texts.h"
#include "designer/script/classes/class_facts.h"
#include "engine/lang/ozr_lang_context.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <cstdio>

namespace {

QJsonObject Written(const ClassFacts& facts) {
    QJsonObject members;
    for (const auto& [name, member] : facts.members)
        members[name] = QJsonObject{{"head", member.head}, {"type", member.type}, {"later", member.isLater}};
    return {{"base", facts.base}, {"later", facts.isLater}, {"members", members}};
}

} // namespace

int main() {
    SetTextLanguage(LanguageId::English);
    QJsonObject classes;
    for (const auto& [name, facts] : ReadClassFacts()) classes[name] = Written(facts);
    std::fputs(QJsonDocument(classes).toJson().constData(), stdout);
}
