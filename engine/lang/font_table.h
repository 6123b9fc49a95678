// The faces that stand for the font kinds of scripts.
#pragma once

#include <string>
#include <vector>

struct OzrFontRecord {
    std::string face;
    int size = 0; // in percent; 0: the host's default
};

class OzrFontTable {
public:
    static constexpr int fixedPitch = 8; // the flag that asks for a kind's second face

    void Set(int kind, int flags, OzrFontRecord record) {
        if (kind < 0 || kind >= mostKinds) return;
        const size_t row = RowOf(kind, flags);
        if (records_.size() <= row) records_.resize(RowOf(kind, fixedPitch) + 1);
        records_[row] = std::move(record);
    }
    const OzrFontRecord* Find(int kind, int flags) const { // null: no such kind
        const size_t row = RowOf(kind, flags);
        return kind >= 0 && kind < mostKinds && row < records_.size() ? &records_[row] : nullptr;
    }
    std::string Face(int kind, int flags) const {
        const OzrFontRecord* record = Find(kind, flags);
        return record ? record->face : std::string();
    }
    void SetAllFaces(const std::string& face) {
        for (OzrFontRecord& each : records_) each.face = face;
    }

private:
    static constexpr int mostKinds = 1000;
    static size_t RowOf(int kind, int flags) {
        return static_cast<size_t>(kind) * 2 + (flags & fixedPitch ? 1 : 0);
    }

    std::vector<OzrFontRecord> records_;
};
