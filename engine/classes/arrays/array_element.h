// The place of one element of an Array. It keeps its value by itself until somebody refers to the element.
#pragma once

#include "engine/core/value/ozr_data.h"

class ArrayElement {
public:
    const OzrData& Value() const { return IsBoxed() ? data_.HandleTarget() : data_; }
    OzrData& Place() { return IsBoxed() ? data_.HandleTarget() : data_; } // for all values but undefined
    OzrData* PlainPlace() { return IsHole() || IsBoxed() ? nullptr : &data_; }
    // Undefined itself stands for a hole, so that value needs a box.
    void Store(OzrData value) {
        if (!IsBoxed() && value.IsUndefined())
            data_.SetHandle(&value);
        else
            Place() = std::move(value);
    }
    const OzrData& Reference() { // stays valid wherever the element goes
        if (!IsBoxed()) {
            OzrData box;
            box.SetHandle(&data_);
            data_ = std::move(box);
        }
        return data_;
    }
    void Unshare() { // a copied one gets a value of its own
        if (IsBoxed()) data_.SetHandle(&OzrData(data_).HandleTarget());
    }
    void Fill() { // what was no element before holds null
        if (IsHole()) data_.SetNull();
    }

    bool IsBoxed() const { return data_.Type() == OzrDataType::Handle; }
    bool IsHole() const { return data_.IsUndefined(); }
    OzrDataType KeptType() const { return data_.Type(); }

private:
    OzrData data_; // undefined: there is no element
};
