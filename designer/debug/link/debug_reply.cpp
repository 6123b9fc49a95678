#include "designer/debug/link/debug_reply.h"

#include "platform/base/text/number_text.h"

#include <vector>

namespace {

constexpr size_t deepestOfOneName = 256, deepest = 1024;

struct OpenNode {
    ReplyNode *node, *parent;
    size_t depth;
};

} // namespace

int ReplyNode::Number(const char* attribute) const {
    return plat::ParseInt((*this)[attribute].toStdString());
}

const ReplyNode* ReplyNode::Find(const char* wanted) const {
    for (const ReplyNode& child : children) {
        if (child.name == QLatin1String(wanted)) return &child;
        if (const ReplyNode* found = child.Find(wanted)) return found;
    }
    return nullptr;
}

std::optional<ReplyNode> ReadDebugReply(std::string_view bytes) {
    ReplyNode document;
    std::vector<OpenNode> open{{&document, nullptr, 0}};
    QXmlStreamReader reader(QByteArray(bytes.data(), std::ssize(bytes)));
    reader.setNamespaceProcessing(false);
    while (!reader.atEnd()) {
        const QXmlStreamReader::TokenType token = reader.readNext();
        const OpenNode top = open.back();
        if (token == QXmlStreamReader::DTD || top.depth > deepest) return std::nullopt;
        if (token == QXmlStreamReader::Characters) top.node->text += reader.text();
        if (token == QXmlStreamReader::EndElement) open.pop_back();
        if (token != QXmlStreamReader::StartElement) continue;
        const bool staysLevel = top.depth >= deepestOfOneName && reader.qualifiedName() == top.node->name;
        ReplyNode* parent = staysLevel ? top.parent : top.node;
        parent->children.push_back({reader.qualifiedName().toString(), reader.attributes(), {}, {}});
        open.push_back({&parent->children.back(), parent, top.depth + !staysLevel});
    }
    if (reader.hasError()) return std::nullopt;
    const ReplyNode* reply = document.Find("ozrdebug");
    if (!reply) return ReplyNode();
    ReplyNode& top = document.children.front();
    if (reply == &top) return std::move(top); // as runtimes write it, and then not copied
    return *reply;
}
