// A number for each of many objects, in their order, which they can leave and enter anywhere.
#pragma once

#include "engine/core/object/ozr_object.h"

#include <list>
#include <unordered_map>

class NumbersInOrder {
public:
    size_t Count() const { return places_.size(); }
    bool Has(const OzrNode* object) const { return places_.contains(object); }
    double* Find(const OzrNode* object); // null: there is none

    void Append(const OzrNode& object, double number);
    void InsertBefore(const OzrNode& known, const OzrNode& object, double number);
    void InsertAfter(const OzrNode& known, const OzrNode& object, double number);
    void Remove(const OzrNode& object); // that has one
    void AppendTo(std::vector<double>& numbers) const;

private:
    // So short that nobody minds looking through it or moving what stands in it.
    struct Part {
        std::vector<const OzrNode*> objects;
        std::vector<double> numbers;
    };
    using Parts = std::list<Part>;

    static std::ptrdiff_t PositionIn(const Part& part, const OzrNode& object);
    void Insert(Parts::iterator part, std::ptrdiff_t position, const OzrNode& object, double number);
    void Split(Parts::iterator part);

    Parts parts_;
    std::unordered_map<const OzrNode*, Parts::iterator> places_;
};
