#include "designer/project/view/node_looks.h"

#include "designer/base/texts/icons.h"
#include "designer/base/texts/texts.h"
#include "designer/project/model/project.h"

#include <QFileInfo>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QTextDocument>

namespace {

struct StateLooks {
    const char *mark, *text;
};
// In the order of VersionState.
constexpr StateLooks stateLooks[] = {
    {"state-unchanged", "project.stateUnchanged"}, {"state-changed", "project.stateChanged"},
    {"state-unknown", "project.stateUnknown"},     {"state-merged", "project.stateMerged"},
    {"state-removed", "project.stateRemoved"},     {"state-added", "project.stateAdded"},
    {"state-sticky", "project.stateSticky"},       {"state-sticky-changed", "project.stateStickyChanged"},
};

// Item views ask for the state "on" while an item is unfolded.
class NodeIcon : public QIconEngine {
public:
    NodeIcon(QIcon folded, QIcon unfolded, QIcon mark) : folded_(folded), unfolded_(unfolded), mark_(mark) {}

    QIconEngine* clone() const override { return new NodeIcon(folded_, unfolded_, mark_); }

    void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State state) override {
        (state == QIcon::On ? unfolded_ : folded_).paint(painter, rect, Qt::AlignCenter, mode);
        mark_.paint(painter, rect);
    }

private:
    QIcon folded_, unfolded_, mark_;
};

const FileVersion* ShownVersion(CPjNodeBase& node) {
    const CProject* project = node.OwningProject();
    if (!project->IsVersioned()) return nullptr;
    if (const CPjFile* file = node.AsFile()) return &file->Version();
    return &node == project ? &project->GetWorkingCopy().VersionOfProject() : nullptr;
}

const StateLooks& LooksOf(const FileVersion& version) {
    return stateLooks[static_cast<int>(version.state)];
}

QIcon IconOf(CPjNodeBase& node) {
    const FileVersion* version = ShownVersion(node);
    return QIcon(new NodeIcon(Icon(node.ItemIcon(false)), Icon(node.ItemIcon(true)),
                              version ? Icon(LooksOf(*version).mark) : QIcon()));
}

QString TipOf(CPjNodeBase& node) {
    QString tip = node.ItemText();
    if (&node == node.OwningProject()) tip = node.OwningProject()->FilePath();
    if (const FileVersion* version = ShownVersion(node))
        tip += '\n' + Tr(LooksOf(*version).text, version->revision);
    return node.IsFolder() ? QString() : Qt::convertFromPlainText(tip);
}

bool IsMissing(const CPjFile* file) {
    return file && file->HasPath() && !QFileInfo::exists(file->Path());
}

QFont BoldFont() {
    QFont font;
    font.setBold(true);
    return font;
}

} // namespace

QVariant LooksOf(CPjNodeBase& node, int role) {
    const bool isStartup = &node == node.OwningProject() && node.OwningProject()->IsActive();
    switch (role) {
    case Qt::DisplayRole: return node.ItemText();
    case Qt::DecorationRole: return IconOf(node);
    case Qt::ToolTipRole: return TipOf(node);
    case Qt::FontRole: return isStartup ? BoldFont() : QVariant();
    case Qt::ForegroundRole:
        return IsMissing(node.AsFile()) ? QPalette().brush(QPalette::Disabled, QPalette::Text) : QVariant();
    default: return {};
    }
}
