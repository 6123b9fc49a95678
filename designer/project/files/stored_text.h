#pragma once

#include "designer/project/files/stored_element.h"

// Writes one of the designer's XML files: an element to a line, a tab to a level, CR LF.
class StoredText {
public:
    explicit StoredText(const char* encoding = "UTF-8");

    void Comment(const QString& text);
    void Open(const QString& element, const StoredAttributes& attributes = {});
    void OpenRoot();                              // of workspace, palette and naming files
    void Indent() { open_.emplace_back(); }       // a level without an element
    void Outdent() { outdented_ = open_.size(); } // all inside the open element gets a tab less
    void Close();
    void Empty(const QString& element, const StoredAttributes& attributes);
    void WithText(const QString& element, const QString& text);

    // These close what is still open. UTF-8, with and without the byte-order mark.
    std::string Finish();
    std::string FinishWithoutMark();

private:
    void StartTag(const QString& element, const StoredAttributes& attributes);
    void StartLine() { text_.append(open_.size() - (open_.size() >= outdented_), u'\t'); }
    void Append(QStringView text) { text_.append(text.utf16(), static_cast<size_t>(text.size())); }
    void AppendEscaped(const QString& value);

    std::u16string text_;
    std::vector<QString> open_;
    size_t outdented_ = SIZE_MAX;
};

inline constexpr char currentFileVersion[] = "04.05.00";

inline QString StoredBool(bool value) {
    return value ? QStringLiteral("true") : QStringLiteral("false");
}

// False for the control characters that XML has no way to write.
bool CanBeStored(const QString& text);
