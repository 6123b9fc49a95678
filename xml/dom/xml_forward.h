// The DOM's classes. Each is one template on its text: std::string holds code page 932, and the twins whose
// names end in W hold UTF-16. The two never mix in one tree.
#pragma once

#include <string>

template <class Text>
class xmlBasicRefCounted;
template <class Text>
class xmlBasicNode;
template <class Text>
class xmlBasicParentNode;
template <class Text>
class xmlBasicDataNode;
template <class Text>
class xmlBasicElement;
template <class Text>
class xmlBasicAttr;
template <class Text>
class xmlBasicCharacterData;
template <class Text>
class xmlBasicText;
template <class Text>
class xmlBasicCDATASection;
template <class Text>
class xmlBasicComment;
template <class Text>
class xmlBasicProcessingInstruction;
template <class Text>
class xmlBasicDocumentFragment;
template <class Text>
class xmlBasicDocument;
template <class Text>
class xmlBasicNamedNodeMap;
template <class Text>
class xmlBasicAttributeMap;
template <class Text>
class xmlBasicNodeList;
template <class Text>
class xmlBasicKeptQueries;
template <class Text>
class xmlBasicTreeWalker;
template <class Text>
class xmlBasicDOMImplementation;
template <class Text>
class xmlBasicDOMException;
template <class Text>
class xmlBasicParser;
template <class Text>
class xmlBasicPathSelector;

using xmlRefCounted = xmlBasicRefCounted<std::string>;
using xmlNode = xmlBasicNode<std::string>;
using xmlElement = xmlBasicElement<std::string>;
using xmlAttr = xmlBasicAttr<std::string>;
using xmlCharacterData = xmlBasicCharacterData<std::string>;
using xmlText = xmlBasicText<std::string>;
using xmlCDATASection = xmlBasicCDATASection<std::string>;
using xmlComment = xmlBasicComment<std::string>;
using xmlProcessingInstruction = xmlBasicProcessingInstruction<std::string>;
using xmlDocumentFragment = xmlBasicDocumentFragment<std::string>;
using xmlDocument = xmlBasicDocument<std::string>;
using xmlNamedNodeMap = xmlBasicNamedNodeMap<std::string>;
using xmlAttributeMap = xmlBasicAttributeMap<std::string>;
using xmlNodeList = xmlBasicNodeList<std::string>;
using xmlTreeWalker = xmlBasicTreeWalker<std::string>;
using xmlDOMImplementation = xmlBasicDOMImplementation<std::string>;
using xmlDOMException = xmlBasicDOMException<std::string>;
using xmlParser = xmlBasicParser<std::string>;
using xmlXPathSelector = xmlBasicPathSelector<std::string>;

using xmlRefCountedW = xmlBasicRefCounted<std::u16string>;
using xmlNodeW = xmlBasicNode<std::u16string>;
using xmlElementW = xmlBasicElement<std::u16string>;
using xmlAttrW = xmlBasicAttr<std::u16string>;
using xmlCharacterDataW = xmlBasicCharacterData<std::u16string>;
using xmlTextW = xmlBasicText<std::u16string>;
using xmlCDATASectionW = xmlBasicCDATASection<std::u16string>;
using xmlCommentW = xmlBasicComment<std::u16string>;
using xmlProcessingInstructionW = xmlBasicProcessingInstruction<std::u16string>;
using xmlDocumentFragmentW = xmlBasicDocumentFragment<std::u16string>;
using xmlDocumentW = xmlBasicDocument<std::u16string>;
using xmlNamedNodeMapW = xmlBasicNamedNodeMap<std::u16string>;
using xmlAttributeMapW = xmlBasicAttributeMap<std::u16string>;
using xmlNodeListW = xmlBasicNodeList<std::u16string>;
using xmlTreeWalkerW = xmlBasicTreeWalker<std::u16string>;
using xmlDOMImplementationW = xmlBasicDOMImplementation<std::u16string>;
using xmlDOMExceptionW = xmlBasicDOMException<std::u16string>;
using xmlParserW = xmlBasicParser<std::u16string>;
using xmlXPathSelectorW = xmlBasicPathSelector<std::u16string>;
