#include "designer/debug/panes/watch_context.h"

#include "designer/base/texts/icons.h"
#include "platform/base/text/codepage.h"

#include <QCursor>

void WatchContext::AskAboutClass(const QString& name) const {
    Link().RequestClassInfo(name, QCursor::pos());
}

void WatchContext::SetClassManager(ClassModel classes) {
    classes_ = std::move(classes);
    icons_.clear();
}

QIcon WatchContext::IconOfClass(const QString& name, const QString& baseClass) {
    if (const auto known = icons_.find(name); known != icons_.end()) return *known;
    const auto find = [this](const QString& wanted) {
        return classes_ ? classes_->FindClass(plat::ToNarrow(wanted.toStdU16String())) : nullptr;
    };
    const OzrClassDescriptor* described = find(name) ? find(name) : find(baseClass);
    const QIcon icon = described ? Icon(classes_->InfoOf(*described).iconName) : QIcon();
    return icons_[name] = icon.isNull() ? Icon("watch-object") : icon;
}

QString UpToBlank(const QString& name) {
    return name.startsWith(' ') ? name : name.section(' ', 0, 0);
}
