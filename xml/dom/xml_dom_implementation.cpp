#include "xml/dom/xml_dom_implementation.h"

#include "xml/dom/xml_ref.h"
#include "xml/text/xml_width.h"

template <class Text>
xmlBasicDOMImplementation<Text>& xmlBasicDOMImplementation<Text>::Instance() {
    static xmlBasicDOMImplementation instance;
    return instance;
}

template <class Text>
xmlBasicDocument<Text>* xmlBasicDOMImplementation<Text>::CreateDocument(const Text& namespaceURI,
                                                                        const Text& qualifiedName) {
    auto document = xmlAdopt(new xmlBasicDocument<Text>);
    document->Take(document->MakeElement(namespaceURI, qualifiedName));
    return document.Detach();
}

template <class Text>
bool xmlBasicDOMImplementation<Text>::HasFeature(const Text& feature, const Text& version) const {
    const auto isFeature = [&](std::string_view name) {
        return std::equal(
            feature.begin(), feature.end(), name.begin(), name.end(), [](auto unit, char letter) {
                return unit == letter || (unit >= 'A' && unit <= 'Z' && unit + ('a' - 'A') == letter);
            });
    };
    const auto isVersion = [&](std::string_view number) {
        return version.empty() || xmlEquals<Text>(version, number);
    };
    return (isFeature("xml") && isVersion("1.0")) || (isFeature("dom") && isVersion("2.0"));
}

template class xmlBasicDOMImplementation<std::string>;
template class xmlBasicDOMImplementation<std::u16string>;
