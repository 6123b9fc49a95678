// Collects the text of a drawing. It neither checks nor converts what it is given.
#pragma once

#include "svg/geometry/svg_point.h"
#include "svg/writing/svg_format.h"

#include <array>

class SvgWriter {
public:
    SvgWriter(double width, double height) : width_(width), height_(height) {} // 0: it has no size

    std::string GetDocumentText() const;
    std::string GetFileText() const; // the same in UTF-8 and with its namespaces, as viewers need it

    void AppendLeadingDefinition(std::string_view text) { leadingDefinitions_ += text; }
    void AppendDefinition(std::string_view text) { definitions_ += text; }
    void AppendLine(std::string_view text) { (body_ += GetIndent()) += text; }
    void AppendBody(std::string_view text) { body_ += text; }
    std::string GetIndent(int extra = 0) const { return std::string(std::max(depth + extra, 0), '\t'); }
    std::string MakeUniqueId(std::string_view name);

    // Defines a rectangle as a clip path, and gives the style that uses it.
    std::string DefineClip(const std::string& id, const plat::RECT& area, std::string_view corners = {});
    void OpenGroup(const std::string& style); // what follows lies a level deeper
    void CloseGroup();

    // One path at a time. It ends with EndPath, or with a ClosePath that does not go on.
    void BeginPath();
    void SetPathDash(int borderKind) { dashStyle_ = FormatSvgDashes(borderKind); }
    void SetPathClip(const std::string& name) { clipStyle_ = "clip-path:url(#id_nm" + name + ");"; }
    void PathMoveTo(double x, double y) { AddPoint("M", {x, y}); }
    void PathLineTo(double x, double y) { AddPoint("L", {x, y}); }
    void PathCurveTo(const std::array<SvgPoint, 4>& points, bool movesToFirst);
    void ClosePath(bool goesOn) { path_ += goesOn ? " z" : " z\"/>"; }
    void EndPath(bool closes);
    const std::string& GetPathData() const { return path_; }

    int depth = 0;

private:
    std::string Compose(std::string_view rootAttributes) const;
    void AddPoint(const char* command, SvgPoint point);

    double width_, height_;
    int nextId_ = 1;
    std::string leadingDefinitions_, definitions_, body_;
    std::string path_, dashStyle_, clipStyle_;
};
