// DateEdit: a field for a date, typed and spun part by part. Space opens a calendar.
#pragma once

#include "engine/controls/entry/date_field_editor.h"
#include "engine/controls/fields/ozr_edit_base.h"

extern const OzrClassEntry dateEditClass;

class OzrDateEdit : public OzrEditBase {
public:
    using OzrEditBase::OzrEditBase;

    OzrNode* Clone() const override { return new OzrDateEdit(*this); }
    bool SetProperty(int id, const OzrData& value, bool notify) override;
    bool WantsKey(const KeyEventArgs& key) override;
    bool OpensHelper() override;

protected:
    OzrDateEdit(const OzrDateEdit& source) : OzrEditBase(source), reference_(source.reference_) {}

    plat::HWND CreateOwnWindow(plat::HWND parent) override;
    void ShowValue(const OzrData& value) override;
    std::optional<OzrData> ReadInputValue() override;
    void BeginEditText() override;

    bool HandleEditKey(const KeyEventArgs& key) override;
    bool ConsumeChar(char16_t character) override;
    bool OnLButtonDown() override { return typed_ = {}, false; }
    bool OnLButtonDblClk() override;
    std::optional<plat::Text> GetCopyText(bool cuts) override;
    bool ClearSelection() override;
    bool UndoEdit() override;
    bool CanUndo() override { return true; }
    void PasteText(plat::TextView text) override;

private:
    struct Typed { // in one go; it counts as a whole
        plat::Text text;
        EditState before, shown;
        size_t fitting = 0; // so much of the text finds a place, and shows
        bool Fits() const { return fitting == text.size(); }
    };

    DateFieldEditor EditorOf(const EditState& state);
    DateFieldEditor ShownEditor() { return EditorOf(ReadState()); }
    void Show(const DateFieldEditor& editor);
    bool IsTyping() const { return !typed_.text.empty() && typed_.shown == ReadState(); }
    void Type(const plat::Text& text);
    std::optional<double> ReadDate(double old);
    void ChangeField(int virtualKey);
    bool OpenCalendar();
    double Fitted(double serial);

    DateMask mask_;
    double reference_ = 0;               // the last value that a script has set, or that month's first day
    char editedLetter_ = 0;              // of the field that the user changed last
    bool isRefused_ = false;             // no date, and nothing was entered since it was read
    Typed typed_;                        // until something else is done
    std::optional<plat::Text> undoText_; // what the last undo has taken away
};
