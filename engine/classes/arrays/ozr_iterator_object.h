// The hidden class behind for-in loops: goes through positions or through a list of values.
#pragma once

#include "engine/core/object/array_iterator.h"
#include "engine/core/object/ozr_object.h"

class OzrIteratorObject : public OzrObject, public IArrayIterator {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrIteratorObject(*this); }
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    void ReleaseReferences() override;

    void SetIndexRange(int32_t first, int32_t count);
    void SetIndexTexts(int32_t count);    // the texts of all indexes below it, in the order of their bytes
    std::vector<OzrData>& UseValueList(); // for the caller to fill
    void Iterate(OzrObject& array) override;

private:
    bool Next();
    OzrData TakeCurrent(); // it comes but once

    enum class Mode : uint8_t { None, Positions, IndexTexts, Values };
    Mode mode_ = Mode::None;
    int32_t position_ = -1; // before the first
    int32_t count_ = 0;     // of positions
    int32_t index_ = 0;     // whose text it is
    std::vector<OzrData> values_;
    // The current one is the object's own value, where the machine finds it.
};

extern const OzrClassEntry iteratorClass;
