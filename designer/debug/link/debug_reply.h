// An XML reply of a runtime.
#pragma once

#include <QXmlStreamAttributes>
#include <list>
#include <optional>
#include <string_view>

struct ReplyNode {
    QString name;
    QXmlStreamAttributes attributes;
    QString text;
    std::list<ReplyNode> children;

    QString operator[](const char* attribute) const {
        return attributes.value(QLatin1String(attribute)).toString();
    }
    int Number(const char* attribute) const;         // by its first digits; else 0
    const ReplyNode* Find(const char* wanted) const; // the first of that name below it
    bool operator==(const ReplyNode&) const = default;
};

// The element "ozrdebug", empty when there is none; no value for what is no XML. The frames of a very deep
// stack lie side by side from some depth on.
std::optional<ReplyNode> ReadDebugReply(std::string_view bytes);
