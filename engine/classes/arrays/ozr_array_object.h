// The class Array: a list that grows, and a dictionary.
#pragma once

#include "engine/classes/arrays/array_elements.h"
#include "engine/core/object/ozr_object.h"

class OzrArrayObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrArrayObject(*this); }
    bool Initialize(std::span<OzrData> arguments) override;
    bool ReadProperty(int id, OzrData& value) override;
    bool CallMethod(int id, std::span<OzrData> arguments, OzrData& result) override;
    OzrObject* CreateIterator() override;
    void ReleaseReferences() override;
    void OnLastRelease() override;

    // What array[key] does: an element that is not there is made. In paths of objects it reads as null.
    static bool AccessElement(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& array,
                              const OzrData& key, OzrData& result);
    static bool TakeValue(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& array,
                          const OzrData& key, OzrData& result);
    static bool StoreValue(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& array,
                           const OzrData& key, OzrData& value);
    static OzrData* PlaceOf(OzrObject& array, const OzrData& key) {
        ArrayElements& elements = static_cast<OzrArrayObject&>(array).elements;
        if (key.Type() == OzrDataType::Integer) return elements.PlaceOf(key.Integer());
        return key.Type() == OzrDataType::String ? elements.SeekPlace(key.Text()) : nullptr;
    }
    static bool ReadElement(IOzrContext& context, const OzrOperatorEntry& entry, OzrObject& array,
                            const OzrData& key, OzrData& result);

    std::optional<std::string> BeginningOfValue(size_t length) override { return JoinElements(",", length); }
    std::string JoinElements(std::string_view separator, size_t enough = SIZE_MAX);

    ArrayElements elements;
    bool isJsonList = false; // read from a JSON array: stays one while it is empty

    // While it lives, the array knows that it is being gone through: it may hold itself.
    class Visit {
    public:
        explicit Visit(OzrArrayObject& array)
            : array_(array), isFirst_(!std::exchange(array.isVisited_, true)) {}
        ~Visit() {
            if (isFirst_) array_.isVisited_ = false;
        }
        Visit(const Visit&) = delete;
        Visit& operator=(const Visit&) = delete;
        bool IsFirst() const { return isFirst_; }

    private:
        OzrArrayObject& array_;
        const bool isFirst_;
    };

protected:
    OzrArrayObject(const OzrArrayObject&) = default;

private:
    std::string ElementText(const OzrData& value, size_t enough);
    bool Erase(std::span<OzrData> arguments);

    bool isVisited_ = false;
};

extern const OzrClassEntry arrayClass;
extern const OzrOperatorEntry arrayIndexOperator;
