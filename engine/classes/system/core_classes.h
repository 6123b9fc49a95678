// Small classes that need little of their own: functions, events, records, and the base of what loads by URL.
#pragma once

#include "engine/core/object/ozr_object.h"

extern const OzrClassEntry functionClass;
extern const OzrClassEntry eventClass;
extern const OzrClassEntry netObjectClass;
extern const OzrClassEntry recordClass;

// Its values are its fields'.
class OzrRecordObject : public OzrObject {
public:
    using OzrObject::OzrObject;
    OzrNode* Clone() const override { return new OzrRecordObject(*this); }
    bool CollectValues(const ValueSink& sink) override;
};
