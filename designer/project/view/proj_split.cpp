#include "designer/project/view/proj_split.h"

#include "designer/base/settings/profile.h"

namespace {

constexpr char section[] = "Settings\\ProjectView", heightName[] = "SplitHeight";

} // namespace

CProjSplit::CProjSplit(QWidget* tree, QWidget* preview)
    : QSplitter(Qt::Vertical), treeHeight_(std::max(GetProfileInt(section, heightName, 300), 1)) {
    addWidget(tree);
    addWidget(preview);
    setFocusProxy(tree);
    connect(this, &QSplitter::splitterMoved, this, [this] { treeHeight_ = sizes().front(); });
}

void CProjSplit::StoreHeight() const {
    if (treeHeight_ > 0) ProfileWriter().SetInt(section, heightName, treeHeight_);
}

// The tree has its height wherever there is room for it; the preview gets the rest.
void CProjSplit::resizeEvent(QResizeEvent* event) {
    QSplitter::resizeEvent(event);
    const int room = height() - handleWidth();
    setSizes({std::min(treeHeight_, room), std::max(room - treeHeight_, 0)});
}
