#include "engine/display/print/ozr_typesetter.h"

#include "engine/classes/documents/table_of_texts.h"
#include "engine/classes/member_rows.h"
#include "engine/display/object/display_members.h"
#include "engine/vm/context/ozr_context.h"
#include "platform/base/text/codepage.h"
#include "platform/base/text/number_text.h"

namespace {

enum Method { AddTextMethod = 34, TypesetMethod = 42 };
enum Property {
    OffsetX = 170,
    OffsetY,
    LetterSpacing,
    WordSpacing,
    LineSpacing,
    ParagraphSpacing,
    PaddingLeft,
    PaddingRight,
    PaddingTop,
    PaddingBottom,
    BreakFill = 182,
    JustifyFill,
    TabWidth,
};

constexpr OzrConstantEntry half[] = {{.name = "50", .integer = 50}}, most[] = {{.name = "80", .integer = 80}};

constexpr OzrPropertyEntry Number(const char* name, int id, std::span<const OzrConstantEntry> first = {}) {
    return {.name = name, .id = static_cast<int16_t>(id), .type = OzrDataType::Number, .constants = first};
}

constexpr OzrPropertyEntry properties[] = {
    Number("Width", PropertyId::Width),
    Number("Height", PropertyId::Height),
    IntegerProperty("FgColor", DisplayId::FgColor, nullptr),
    IntegerProperty("FontFace", DisplayId::FontFace, nullptr, fontFaces),
    IntegerProperty("FontKind", DisplayId::FontKind, nullptr, fontKinds),
    Number("FontSize", DisplayId::FontSize),
    Number("OffsetX", OffsetX),
    Number("OffsetY", OffsetY),
    Number("LetterSpacing", LetterSpacing),
    Number("WordSpacing", WordSpacing),
    Number("LineSpacing", LineSpacing),
    Number("ParagraphSpacing", ParagraphSpacing),
    Number("PaddingLeft", PaddingLeft),
    Number("PaddingRight", PaddingRight),
    Number("PaddingTop", PaddingTop),
    Number("PaddingBottom", PaddingBottom),
    Number("BreakFill", BreakFill, half),
    Number("JustifyFill", JustifyFill, most),
    Number("TabWidth", TabWidth),
};
constexpr OzrMethodEntry methods[] = {
    Changes("AddText", AddTextMethod, "void", 1, "text"),
    Reads("Typeset", TypesetMethod, "Array"),
};

constexpr OzrClassEntry typesetterClass{
    .name = "Typesetter",
    .flags = {.attachable = true, .inForms = true},
    .baseClass = "Object",
    .factory = MakeObject<OzrTypesetter>,
    .properties = properties,
    .methods = methods,
};
constexpr const OzrClassEntry* classes[] = {&typesetterClass};

} // namespace

const OzrPackageEntry typesetterPackage{.name = "Print", .classes = classes};

bool OzrTypesetter::CallMethod(int id, std::span<OzrData> arguments, OzrData& result) {
    switch (id) {
    case AddTextMethod: return AddText(arguments[0]);
    case TypesetMethod: return Typeset(result);
    default: return OzrObject::CallMethod(id, arguments, result);
    }
}

double OzrTypesetter::NumberOf(int id) {
    return GetPropertyEntry(id)->value.ToDouble();
}

TypesetStyle OzrTypesetter::ReadStyle() {
    const int kind = plat::ToInt32(NumberOf(DisplayId::FontKind)),
              flags = plat::ToInt32(NumberOf(DisplayId::FontFace));
    TypesetStyle style{.face = ContextOf(*this).GetFontFace(kind, flags),
                       .kind = kind,
                       .flags = flags,
                       .color = static_cast<plat::COLORREF>(plat::ToInt32(NumberOf(DisplayId::FgColor))),
                       .letterSpacing = NumberOf(LetterSpacing),
                       .wordSpacing = NumberOf(WordSpacing)};
    if (const double size = NumberOf(DisplayId::FontSize); size != 0) style.size = size;
    return style;
}

bool OzrTypesetter::AddText(OzrData& text) {
    if (!Context().ToString(text)) return false;
    TypesetStyle style = ReadStyle();
    if (!runs_.empty() && runs_.back().start == text_.size()) runs_.pop_back();
    if (runs_.empty() || runs_.back().style != style) runs_.push_back({std::move(style), text_.size()});
    text_ += text.Text().substr(0, text.Text().find('\0'));
    return true;
}

// The box of the text is as large as the page; what its offset moves off the page is lost to it.
PageSettings OzrTypesetter::ReadSettings() {
    const OzrLangContext& language = ContextOf(*this).Language();
    const double width = NumberOf(PropertyId::Width), height = NumberOf(PropertyId::Height);
    const double left = std::max(NumberOf(OffsetX), 0.0), top = std::max(NumberOf(OffsetY), 0.0);
    const auto setOf = [&](std::string_view name) {
        const OzrData value = language.GetLocaleValue(name);
        return value.IsNull() ? std::string() : value.GetText();
    };
    return {.left = left + NumberOf(PaddingLeft),
            .top = top + NumberOf(PaddingTop),
            .right = std::min(left + width - NumberOf(PaddingRight), width),
            .bottom = std::min(top + height - NumberOf(PaddingBottom), height),
            .lineSpacing = NumberOf(LineSpacing),
            .paragraphSpacing = NumberOf(ParagraphSpacing),
            .breakFill = NumberOf(BreakFill) * 0.01,
            .justifyFill = NumberOf(JustifyFill) * 0.01,
            .tabWidth = NumberOf(TabWidth),
            .neverFirst = setOf("head_kinsoku"),
            .neverLast = setOf("tail_kinsoku")};
}

bool OzrTypesetter::Typeset(OzrData& result) {
    constexpr int nothingFits = 9;
    std::vector<std::string> pages;
    for (PageSetter setter(text_, runs_, ReadSettings()); !setter.IsDone();) {
        const std::string page = setter.LayoutPage();
        if (page.empty()) return Context().Errors().SetError("CONVERTER", nothingFits), false;
        pages.push_back("<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<svg>\n" + plat::Utf8FromNarrow(page) +
                        "</svg>\n");
    }
    return MakeArrayOfTexts(Context(), pages, result);
}
