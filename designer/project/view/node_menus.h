// The context menus of the project tree.
#pragma once

#include <QStringList>
#include <functional>
#include <string_view>
#include <vector>

class CPjNodeBase;
class QMenu;
struct DesignerSettings;

// The names of the commands in a node's menu; "-" is a separator.
std::vector<std::string_view> MenuOf(CPjNodeBase& node);

// The user's tools as items of a menu, to run on some files.
class UserToolItems {
public:
    explicit UserToolItems(const DesignerSettings& settings) : settings_(settings) {}

    void AddTo(QMenu& menu, const QStringList& paths) const;

    std::function<void(int tool, const QStringList& paths)> run; // the frame's

private:
    const DesignerSettings& settings_;
};
