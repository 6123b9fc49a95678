#include "designer/project/view/proj_split.h"

#include "designer/base/settings/profile.h"

#include <algorithm>

namespace {

constexpr char section[] = "Settings\\ProjectView", heightName[] = "SplitHeight";
constexpr int usualLeastPreview = 80, wholeHeight = 1 << 20; // the user has closed the preview

} // namespace

CProjSplit::CProjSplit(QWidget* tree, QWidget* preview)
    : QSplitter(Qt::Vertical), treeHeight_(std::max(GetProfileInt(section, heightName, 300), 1)) {
    addWidget(tree);
    addWidget(preview);
    setFocusProxy(tree);
    connect(this, &QSplitter::splitterMoved, this,
            [this] { treeHeight_ = sizes().back() == 0 ? wholeHeight : sizes().front(); });
}

void CProjSplit::StoreHeight() const {
    if (treeHeight_ > 0) ProfileWriter().SetInt(section, heightName, treeHeight_);
}

// The tree has its height wherever there is room for it beside the least preview; that gets the rest.
void CProjSplit::resizeEvent(QResizeEvent* event) {
    QSplitter::resizeEvent(event);
    const int room = height() - handleWidth();
    const int leastPreview = treeHeight_ < wholeHeight ? std::min(usualLeastPreview, room / 3) : 0;
    const int preview = std::max(room - treeHeight_, leastPreview);
    setSizes({room - preview, preview});
}
