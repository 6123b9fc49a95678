// Loads, writes and frees documents of 10 MB, beside libxml2. Best of five rounds.
#include "bench/xml/libxml2.h"
#include "xml/dom/xml_dom.h"

#include <malloc.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <limits>
#include <string>

namespace {

constexpr size_t documentSize = 10'000'000;

std::string MakeDocument(const std::string& namespaces, const std::string& prefix, const std::string& words) {
    std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<" + prefix + "list" + namespaces + ">\n";
    for (int number = 0; text.size() < documentSize; ++number) {
        const std::string id = std::to_string(number);
        text += "  <" + prefix + "item id=\"" + id + "\" state=\"open\">\n    <" + prefix + "name>" + words +
                " " + id + "</" + prefix + "name>\n    <" + prefix + "price currency=\"JPY\">" + id + "</" +
                prefix + "price>\n    <" + prefix + "note>" + words + " &amp; " + words + "</" + prefix +
                "note>\n  </" + prefix + "item>\n";
    }
    return text + "</" + prefix + "list>\n";
}

// Of the processor, so that other programs don't count.
template <class Action>
double Seconds(Action action) {
    const std::clock_t start = std::clock();
    action();
    return std::max(1e-9, static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
}

struct Times {
    double load = 1e9, write = 1e9, free = 1e9;
    void Keep(double newLoad, double newWrite, double newFree) {
        load = std::min(load, newLoad);
        write = std::min(write, newWrite);
        free = std::min(free, newFree);
    }
    void Print(const char* library) const {
        std::printf("  %-12s load %6.1f MB/s   write %6.1f MB/s   free %5.1f ms\n", library,
                    documentSize / load / 1e6, documentSize / write / 1e6, free * 1e3);
    }
};

template <class Text>
void RoundOfOurs(const std::string& text, Times& times) {
    xmlRef<xmlBasicDocument<Text>> document;
    const double load = Seconds([&] {
        saxBytesReader source(text);
        xmlBasicParser<Text> parser;
        parser.Parse(source);
        document = xmlAdopt(parser.DetachDocument());
    });
    const double write = Seconds([&] { document->GetXML(); });
    times.Keep(load, write, Seconds([&] { document = {}; }));
}

void RoundOfOther(const std::string& text, Times& times) {
    OtherDocument* document = nullptr;
    const double load = Seconds([&] { document = LoadOther(text); });
    const double write = Seconds([&] { WriteOther(document); });
    times.Keep(load, write, Seconds([&] { FreeOther(document); }));
}

void Compare(const char* title, const std::string& text) {
    Times narrow, wide, other;
    for (int round = 0; round < 5; ++round) {
        RoundOfOurs<std::string>(text, narrow);
        RoundOfOurs<std::u16string>(text, wide);
        RoundOfOther(text, other);
    }
    std::printf("%s\n", title);
    narrow.Print("xmlParser");
    wide.Print("xmlParserW");
    other.Print("libxml2");
}

// A list of nodes holds each of them; letting go must not look at the whole tree for every one.
void LetGoOfList(const char* title, bool detached) {
    constexpr int count = 100'000;
    auto document = xmlAdopt(xmlDOMImplementation::Instance().CreateDocument("", "list"));
    xmlRef<xmlNode> root(document->GetDocumentElement());
    for (int number = 0; number < count; ++number)
        xmlAdopt(root->AppendChild(document->CreateElement("item")));
    xmlNodeList nodes = root->GetChildNodes();
    if (detached) xmlAdopt(document->RemoveChild(root.get()));
    root = {};
    std::printf("  %-12s %5.1f ms\n", title, Seconds([&] { nodes = {}; }) * 1e3);
}

} // namespace

int main() {
    // Freed memory stays in the process: rounds after the first measure the libraries and not the kernel's
    // pages.
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    mallopt(M_MMAP_THRESHOLD, std::numeric_limits<int>::max());
    Compare("English text", MakeDocument("", "", "plain words of a usual length"));
    Compare("Japanese text", MakeDocument("", "", "普通の長さの日本語の文章"));
    Compare("Names with a prefix",
            MakeDocument(" xmlns:p=\"http://names.example/list/1.0\"", "p:", "plain words"));
    std::puts("Letting go of a list of 100,000 nodes");
    LetGoOfList("in a document", false);
    LetGoOfList("detached", true);
}
