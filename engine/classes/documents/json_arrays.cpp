#include "engine/classes/documents/json_arrays.h"

#include "engine/vm/context/ozr_context.h"

namespace {

class ArrayFiller : public JsonSink {
public:
    explicit ArrayFiller(OzrArrayObject& outermost) : outermost_(outermost) {}

    void Begin(bool isArray) override {
        OzrArrayObject* array = &outermost_;
        if (!levels_.empty()) {
            const OzrClassDescriptor& arrays = outermost_.Class().NativeClass();
            const auto made =
                NodeRef<OzrObject>::Adopt(outermost_.Context().Objects().CreateObject(arrays, {}));
            array = static_cast<OzrArrayObject*>(made.get());
            Value(OzrData::OfReference(array));
        }
        array->isJsonList = isArray;
        levels_.push_back({array, 0, {}});
    }
    void End() override { levels_.pop_back(); }
    void Name(const std::string& name) override { levels_.back().name = name; }
    void Value(const OzrData& value) override {
        Level& level = levels_.back();
        const ArrayKey key = level.array->isJsonList ? ArrayKey(level.next++) : ArrayKey(level.name);
        level.array->elements.Make(key).Store(value);
    }

private:
    struct Level {
        OzrArrayObject* array;
        int32_t next; // index
        std::string name;
    };
    OzrArrayObject& outermost_;
    std::vector<Level> levels_;
};

class ArrayWriter {
public:
    bool Write(OzrArrayObject& array) {
        const OzrArrayObject::Visit visit(array);
        const bool isList = IsList(array);
        if (!visit.IsFirst() || !json.Begin(isList)) return false;
        if (!(isList ? WriteElements(array) : WriteMembers(array))) return false;
        json.End();
        return true;
    }

    JsonWriter json;

private:
    // Only indexes from 0 on, and no more holes than elements.
    static bool IsList(const OzrArrayObject& array) {
        const ArrayElements& elements = array.elements;
        const size_t count = elements.CountIndexes();
        if (elements.CountNames() > 0 || count == 0) return array.isJsonList && elements.CountNames() == 0;
        return elements.Find(0) && static_cast<size_t>(elements.Length()) <= count * 2;
    }

    bool WriteElements(OzrArrayObject& array) {
        for (int32_t i = 0; i < array.elements.Length(); i++) {
            const ArrayElements::Element* element = array.elements.Find(i);
            if (!WriteValue(array, element ? element->Value() : OzrData())) return false;
        }
        return true;
    }

    bool WriteMembers(OzrArrayObject& array) {
        for (const OzrData& key : array.elements.Keys()) {
            json.Name(key.Text());
            if (!WriteValue(array, array.elements.Find(key.Text())->Value())) return false;
        }
        return true;
    }

    bool WriteValue(OzrArrayObject& array, OzrData value) {
        if (value.IsReference(ReferenceKind::Object) && value.Node()) {
            if (auto* inner = dynamic_cast<OzrArrayObject*>(value.Node())) return Write(*inner);
            OzrContext& context = ContextOf(array);
            if (!context.ResolveValue(value)) {
                context.Errors().Clear(); // a function, for one, has no value
                value.SetNull();
            }
        }
        json.Value(value);
        return true;
    }
};

} // namespace

JsonReadResult ReadJsonInto(OzrArrayObject& array, std::u16string_view text) {
    ArrayFiller filler(array);
    return ReadJson(text, filler);
}

std::optional<std::string> WriteJson(OzrArrayObject& array) {
    ArrayWriter writer;
    if (!writer.Write(array)) return {};
    return std::move(writer.json.text);
}
