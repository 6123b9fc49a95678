// The bytes of the binary editor, with the changes that can be undone.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class EditedBytes {
public:
    void SetData(std::string bytes);
    std::string_view Data() const { return bytes_; }
    int64_t Size() const { return std::ssize(bytes_); }

    // One step of undo: so many bytes at the position give way to the new ones.
    void Replace(int64_t position, int64_t length, std::string_view bytes);

    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    int64_t Undo() { return Move(undo_, redo_); } // both answer where the caret goes
    int64_t Redo() { return Move(redo_, undo_); }

    void SetSavePoint() { savePoint_ = undo_.size(); }
    bool IsModified() const { return savePoint_ != undo_.size(); }

    // Upwards a match ends at the start or before it, downwards it begins there or behind it.
    std::optional<int64_t> Find(std::string_view pattern, int64_t start, bool upwards, bool wraps) const;

private:
    struct Change {
        int64_t position, length;
        std::string bytes;
    };

    Change Apply(const Change& change); // answers its opposite
    int64_t Move(std::vector<Change>& from, std::vector<Change>& to);

    std::string bytes_;
    std::vector<Change> undo_, redo_;
    std::optional<size_t> savePoint_ = 0; // none once it cannot be reached
};

int HexDigitOf(char16_t character); // -1 for anything else

// "41 42" is two bytes; a text that does not read so stands for itself.
std::string BytePattern(std::string_view text);

// A hexadecimal offset, with "+" or "-" counted from the caret.
int64_t OffsetOf(std::u16string_view text, int64_t caret);
