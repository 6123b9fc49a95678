// What XPath expressions cost on a document of 100,000 elements: the best of five runs, in milliseconds.
#include "bench/measure.h"
#include "xml/dom/xml_dom.h"
#include "xml/xpath/xpath_evaluator.h"

namespace {

// 10,000 groups, each with three levels of three elements.
std::string MakeDocument() {
    std::string text = "<r>";
    for (int i = 0; i < 10'000; ++i) {
        std::string n = std::to_string(i);
        text += "<a n='" + n + "'><b><c>" + n + "</c><c/><d/></b><b><c/><e><c/></e></b><f/></a>";
    }
    return text + "</r>";
}

double Evaluate(const char* expression, xmlNode* context, int times, int& found) {
    return BestTime(5, [&] {
        xmlXPathResult result;
        for (int i = 0; i < times; ++i)
            xmlXPathEvaluator::Evaluate(expression, context, nullptr, xmlXPathResult::ANY_TYPE, result);
        found = result.GetSnapshotLength();
    });
}

} // namespace

int main() {
    std::string text = MakeDocument();
    xmlTextReader reader(text.c_str());
    xmlParser parser;
    if (!parser.Parse(reader)) return 1;
    xmlRef<xmlDocument> document = xmlAdopt(parser.DetachDocument());
    auto show = [](const char* expression, xmlNode* context, int times) {
        int found = 0;
        double time = Evaluate(expression, context, times, found);
        std::printf("%9.2f ms  %6d times  %6d nodes  %s\n", time, times, found, expression);
    };
    for (const char* expression :
         {"//a/b/c", "//c", "//a[b/c = 5000]", "//b//c/..", "//a[@n='77']/b[2]/following::f",
          "//c/ancestor::a", "r/a[position() mod 2 = 1]/b | //e"})
        show(expression, document.get(), 1);
    show(".//c/..", document->GetDocumentElement()->firstChild(), 10'000);
    show("a[1]/b", document->GetDocumentElement(), 100);
}
