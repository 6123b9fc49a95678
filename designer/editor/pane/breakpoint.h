// The breakpoints of one source, as far as a running application has heard of them.
#pragma once

#include <string>
#include <vector>

// The beginning and the end of a line, in the units of the debug link.
struct MarkedRange {
    int start = 0, end = 0;
    bool operator==(const MarkedRange&) const = default;
};

// The way to the application of a test run.
class IBreakpointLink {
public:
    virtual ~IBreakpointLink() = default;

    virtual bool IsRunning() const = 0;
    virtual void AddBreakpoint(const std::string& key, MarkedRange range) = 0;
    virtual void RemoveBreakpoint(const std::string& key, MarkedRange range) = 0;
};

class CGenericFileDoc;

// A mix-in of whatever is shown with breakpoints. Outside a run the editor's markers alone hold them.
class IBreakpoint {
public:
    using RANGE = MarkedRange;

    virtual ~IBreakpoint() = default;

    // The application has fetched the source and knows this copy by the key; these breakpoints came with it.
    // The link must last until Unserve.
    void SetServed(std::string key, IBreakpointLink& link, std::vector<RANGE> sent = {});
    void Unserve();
    void HandOver(IBreakpoint& other); // what the application has fetched is shown there from now on
    bool IsServed() const { return link_ != nullptr; }

    void AddBreakpoint(int start, int end);
    void RemoveBreakpoint(int start, int end);
    void RemoveAllBreakpoints();
    void ShowBreakpointMarks(CGenericFileDoc& document) const;
    const std::vector<RANGE>& BreakpointRanges() const { return ranges_; }

private:
    bool IsHeard() const { return link_ && link_->IsRunning(); }

    std::vector<std::string> keys_; // of all copies: nobody tells which of them are still in use
    IBreakpointLink* link_ = nullptr;
    std::vector<RANGE> ranges_;
};

// "0,12 40,55", as the test server sends it with a script.
std::string BreakpointText(const std::vector<MarkedRange>& ranges);
