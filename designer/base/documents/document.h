// Something that is open in the middle of the window. Its frame owns it.
#pragma once

#include "designer/base/commands/command_target.h"
#include "designer/base/documents/tab_names.h"

#include <QIcon>
#include <QObject>

class CChildFrameBase;

// While it is the active one, it is asked about the commands that the focused pane leaves: "file.save",
// "file.saveAs", "file.print" and the like.
class Document : public QObject, public ICommandTarget {
    Q_OBJECT

public:
    const QString& Title() const { return title_; }
    void SetTitle(const QString& name, const QString& marks = {}); // " [modified]"
    virtual QString Path() const { return {}; }                    // empty for a new one
    const QIcon& TabIcon() const { return icon_; }
    void SetTabIcon(const QIcon& icon);
    bool IsModified() const { return isModified_; }
    void SetModified(bool isModified);

    virtual TabName NameOnTab() const; // shorter than the title, and without its marks

    CChildFrameBase* Frame() const { return frame_; }

    // False when it was not saved; the user has been told why.
    virtual bool Save() { return true; }
    // An unmodified document takes over what somebody else has written into its file.
    virtual void FollowFile() {}
    // For after a crash, every few minutes.
    virtual void KeepText() {}
    // The program ends at once, and nothing can be asked.
    virtual void PrepareToEndAtOnce() {}
    // Asks whether changes shall be saved. False when the user cancels or saving fails.
    bool SaveModified();
    virtual QString SaveQuestion() const; // empty when closing loses nothing

    virtual void OnActivated(bool /*isActive*/) {}
    // The last call, while the pages still exist. They go next, then the document.
    virtual void OnCloseDocument() {}

    std::optional<CommandState> StateOf(std::string_view) override { return std::nullopt; }
    void Execute(std::string_view) override {}

Q_SIGNALS:
    void Changed(); // title, path, icon or the modified flag

private:
    friend class CChildFrameBase;

    QString title_, name_; // with its marks, and without
    QIcon icon_;
    bool isModified_ = false;
    CChildFrameBase* frame_ = nullptr;
};
