#include "engine/classes/documents/table_of_texts.h"

bool MakeTableOfTexts(IOzrContext& context, const char* className, std::initializer_list<const char*> members,
                      const TextRows& rows, OzrData& result) {
    OzrObjectManager& objects = context.Objects();
    const auto array = NodeRef<OzrObject>::Adopt(objects.CreateArrayObject(className, {}, 0));
    if (!array) return false;
    for (const char* name : members) {
        const auto member = NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName("String", name));
        if (!member || !objects.AttachChild(*array, *member, -1)) return false;
    }
    if (!rows.empty() && !objects.CreateElements(*array, static_cast<int32_t>(rows.size()))) return false;
    OzrNode* element = array->FirstElement();
    for (const auto& row : rows) {
        OzrNode* cell = element->FirstChild();
        for (const std::string& text : row) {
            AsObject(cell)->SetProperty(PropertyId::Value, OzrData::OfText(text), false);
            cell = cell->NextSibling();
        }
        element = element->NextElement();
    }
    result.SetReference(array.get());
    return true;
}

bool MakeArrayOfTexts(IOzrContext& context, const std::vector<std::string_view>& texts, OzrData& result) {
    static const NameKey className("String");
    OzrObjectManager& objects = context.Objects();
    const auto array = NodeRef<OzrObject>::Adopt(objects.CreateArrayObject(className, {}, 0));
    if (!array) return false;
    if (!texts.empty() && !objects.CreateElements(*array, static_cast<int32_t>(texts.size()))) return false;
    OzrNode* element = array->FirstElement();
    for (const std::string_view text : texts) {
        AsObject(element)->GetPropertyEntry(PropertyId::Value)->value.SetString(text);
        element = element->NextElement();
    }
    result.SetReference(array.get());
    return true;
}

bool MakeArrayOfTexts(IOzrContext& context, const std::vector<std::string>& texts, OzrData& result) {
    return MakeArrayOfTexts(context, std::vector<std::string_view>(texts.begin(), texts.end()), result);
}

bool MakeRecordOfNumbers(IOzrContext& context, std::initializer_list<std::pair<const char*, double>> members,
                         OzrData& result) {
    OzrObjectManager& objects = context.Objects();
    auto record = NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName("Record", {}));
    if (!record) return false;
    for (const auto& [name, value] : members) {
        const auto member = NodeRef<OzrObject>::Adopt(objects.CreateObjectByClassName("Number", name));
        OzrData number;
        number.SetNumber(value);
        if (!member || !member->SetProperty(PropertyId::Value, number, false)) return false;
        record->InsertBefore(*member, nullptr);
    }
    result = OzrData::OfReference(std::move(record));
    return true;
}
