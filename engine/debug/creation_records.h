// Where scripts made their objects. Used under the context's lock.
#pragma once

#include "engine/core/object/ozr_object.h"

#include <set>
#include <unordered_map>

// Those that somebody holds, the oldest first, without the models that others are copied from.
std::vector<NodeRef<OzrObject>> ListObjects(const OzrObjectManager& objects);

class CreationRecords {
public:
    struct Record {
        std::string_view scriptId;
        int32_t offset;
    };

    void Add(const OzrObject& object, const SourcePosition& position); // or says it better
    const Record* Find(const OzrObject& object) const;
    size_t Size() const { return records_.size(); }

private:
    static constexpr size_t few = 4096;

    void ForgetTheDead(const OzrObjectManager& objects);

    std::set<std::string> scriptIds_;
    std::unordered_map<uint32_t, Record> records_; // by identity, which is never given twice
    size_t limit_ = few;
};
