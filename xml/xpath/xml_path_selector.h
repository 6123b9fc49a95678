// Finds nodes by a short path: a/b, /a, //a, .., *, @a, a[0], a[b=text], a[@b="text"], a[.!=text].
// Positions count from 0 within each parent, comparisons are between texts, nothing is sorted and duplicates
// stay. A blank outside of quotes selects nothing.
#pragma once

#include "xml/dom/xml_document.h"
#include "xml/dom/xml_ref.h"

#include <vector>

template <class Text>
class xmlBasicPathSelector {
public:
    // False when the path is malformed. The results hold as long as the tree stays unchanged.
    bool Select(xmlBasicNode<Text>* context, const Text& path);
    // The results one after the other, then null.
    xmlBasicNode<Text>* NextNode();

private:
    using Nodes = std::vector<xmlBasicNode<Text>*>;

    xmlRef<xmlBasicDocument<Text>> document_;
    Nodes results_;
    size_t cursor_ = 0;
};

extern template class xmlBasicPathSelector<std::string>;
extern template class xmlBasicPathSelector<std::u16string>;
