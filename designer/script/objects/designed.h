// The design-time variant of any engine class: the same, with the designer's side.
#pragma once

#include "designer/script/objects/i_ozr_object.h"
#include "engine/classes/member_rows.h"

template <class Engine>
class Designed : public Engine, public IOzrObject {
public:
    using Engine::Engine;
    explicit Designed(const Engine& source) : Engine(source) {}

    OzrNode* Clone() const override { return new Designed(*this); }
    IOzrObject* DesignPart() override { return this; }
    OzrObject& Object() override { return *this; }
};

template <class Engine>
constexpr OzrObjectFactory MakeDesigned = MakeObject<Designed<Engine>>;
