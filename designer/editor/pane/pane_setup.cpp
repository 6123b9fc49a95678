#include "designer/editor/pane/pane_setup.h"

#include "designer/base/settings/designer_settings.h"
#include "designer/editor/pane/dark_ground.h"
#include "designer/editor/styles/script_lexer.h"
#include "designer/editor/styles/style_spec.h"

#include <QToolTip>

namespace {

constexpr int numberMargin = 0, markerMargin = 1, foldMargin = 2;
constexpr int symbolWidth = 15, leastDigits = 4, numberPadding = 4;
constexpr int styleCount = 128, keywordLists = 9;
constexpr int dwellMilliseconds = 600, caretSlop = 3;

constexpr std::pair<int, int> foldMarkers[] = {{Sci::SC_MARKNUM_FOLDEROPEN, Sci::SC_MARK_CIRCLEMINUS},
                                               {Sci::SC_MARKNUM_FOLDER, Sci::SC_MARK_CIRCLEPLUS},
                                               {Sci::SC_MARKNUM_FOLDERSUB, Sci::SC_MARK_VLINE},
                                               {Sci::SC_MARKNUM_FOLDEROPENMID, Sci::SC_MARK_CIRCLEMINUS},
                                               {Sci::SC_MARKNUM_FOLDERTAIL, Sci::SC_MARK_LCORNER},
                                               {Sci::SC_MARKNUM_FOLDERMIDTAIL, Sci::SC_MARK_LCORNER},
                                               {Sci::SC_MARKNUM_FOLDEREND, Sci::SC_MARK_CIRCLEPLUS}};

constexpr std::pair<int, EditorColor> chosenColors[] = {
    {OzrStyle::comment, EditorColor::Comment},   {OzrStyle::number, EditorColor::Number},
    {OzrStyle::keyword, EditorColor::Statement}, {OzrStyle::string, EditorColor::String},
    {OzrStyle::quoted, EditorColor::Character},  {OzrStyle::sign, EditorColor::Operator},
    {OzrStyle::className, EditorColor::Object},  {OzrStyle::member, EditorColor::Property},
    {OzrStyle::constant, EditorColor::Constant}};

constexpr std::pair<int, std::string_view> fixedScriptStyles[] = {
    {OzrStyle::openString, "fore:#FF007F"},
    {Sci::STYLE_BRACELIGHT, "fore:#007FFF,bold"},
    {Sci::STYLE_BRACEBAD, "fore:#FF0000,bold"},
    {Sci::STYLE_INDENTGUIDE, "fore:#FF7FFF"}};

constexpr const char* lexerOptions[] = {"fold",
                                        "fold.comment",
                                        "fold.comment.python",
                                        "fold.compact",
                                        "fold.at.else",
                                        "fold.html",
                                        "fold.html.preprocessor",
                                        "fold.preprocessor",
                                        "fold.quotes.python",
                                        "fold.verilog.flags",
                                        "styling.within.preprocessor",
                                        "tab.timmy.whinge.level",
                                        "asp.default.language",
                                        "html.tags.case.sensitive",
                                        "ps.level",
                                        "ps.tokenize",
                                        "sql.backslash.escapes",
                                        "lexer.tex.interface.default",
                                        "lexer.tex.comment.process",
                                        "lexer.tex.auto.if",
                                        "lexer.tex.use.keywords",
                                        "lexer.metapost.interface.default",
                                        "lexer.metapost.comment.process",
                                        "nsis.uservars",
                                        "nsis.ignorecase"};

void SetUpMargins(SciView& pane) {
    pane.Send(Sci::SCI_SETMARGINTYPEN, numberMargin, Sci::SC_MARGIN_NUMBER);
    for (const int margin : {markerMargin, foldMargin}) {
        pane.Send(Sci::SCI_SETMARGINTYPEN, margin, Sci::SC_MARGIN_SYMBOL);
        pane.Send(Sci::SCI_SETMARGINWIDTHN, margin, symbolWidth);
    }
    pane.Send(Sci::SCI_SETMARGINMASKN, foldMargin, static_cast<int>(Sci::SC_MASK_FOLDERS));
    pane.Send(Sci::SCI_SETMARGINSENSITIVEN, foldMargin, true);
    for (const auto& [number, symbol] : foldMarkers) pane.DefineMarker(number, symbol, Qt::white, Qt::black);

    // The component answers clicks, follows changed levels and shows needed lines just as we want it.
    pane.Send(Sci::SCI_SETAUTOMATICFOLD,
              Sci::SC_AUTOMATICFOLD_CLICK | Sci::SC_AUTOMATICFOLD_CHANGE | Sci::SC_AUTOMATICFOLD_SHOW);
    pane.Send(Sci::SCI_SETFOLDFLAGS, Sci::SC_FOLDFLAG_LINEAFTER_CONTRACTED);
}

void ApplyLexerProperties(SciView& pane, const Language& language) {
    const EditorProperties& properties = EditorProperties::BuiltIn();
    pane.SendText(Sci::SCI_SETLEXERLANGUAGE, 0, language.name.c_str());
    for (int list = 0; list < keywordLists; ++list) {
        const std::string key = "keywords" + (list == 0 ? "" : std::to_string(list + 1)) + '.';
        pane.SendText(Sci::SCI_SETKEYWORDS, list, properties.GetForFile(key, language.fileName).c_str());
    }
    for (const char* option : lexerOptions)
        pane.SendScintilla(Sci::SCI_SETPROPERTY, option, std::string(properties.Get(option)).c_str());
}

void SetOneStyle(SciView& pane, int style, std::string_view definition) {
    StyleSpec spec;
    if (!spec.Parse(definition)) return;
    const auto set = [&](unsigned message, const auto& value) {
        if (value) pane.Send(message, style, static_cast<long>(*value));
    };
    set(Sci::SCI_STYLESETITALIC, spec.italics);
    set(Sci::SCI_STYLESETBOLD, spec.bold);
    set(Sci::SCI_STYLESETFORE, spec.fore);
    set(Sci::SCI_STYLESETBACK, spec.back);
    set(Sci::SCI_STYLESETEOLFILLED, spec.eolFilled);
    set(Sci::SCI_STYLESETUNDERLINE, spec.underlined);
    set(Sci::SCI_STYLESETCASE, spec.letterCase);
    set(Sci::SCI_STYLESETVISIBLE, spec.visible);
    set(Sci::SCI_STYLESETCHANGEABLE, spec.changeable);
}

void ApplyStyles(SciView& pane, const Language& language, QFont font) {
    const auto apply = [&](int style) {
        for (const std::string& owner : {std::string("*"), language.name})
            SetOneStyle(
                pane, style,
                EditorProperties::BuiltIn().GetExpanded("style." + owner + '.' + std::to_string(style)));
    };
    font.setBold(false);
    font.setItalic(false);
    pane.ResetStyles(font, Qt::black, Qt::white);
    apply(Sci::STYLE_DEFAULT);
    pane.Send(Sci::SCI_STYLECLEARALL);
    for (int style = 0; style < styleCount; ++style) apply(style);
}

void ApplyScriptStyles(SciView& pane, const EditorSettings& settings, const QFont& font) {
    pane.ResetStyles(font, settings.Color(EditorColor::Text), settings.Color(EditorColor::Background));
    for (const auto& [style, color] : chosenColors)
        pane.SetColor(Sci::SCI_STYLESETFORE, style, settings.Color(color));
    for (const auto& [style, definition] : fixedScriptStyles) SetOneStyle(pane, style, definition);
}

// The margins are a shade of the text's own ground, so they suit it whatever the desktop's palette is.
void ColorMarginsAndTips(SciView& pane) {
    const QColor ground = ColorFromReference(pane.Send(Sci::SCI_STYLEGETBACK, Sci::STYLE_DEFAULT));
    const bool isDark = ground.lightness() < 128;
    const QColor margin = isDark ? ground.lighter(130) : ground.darker(105);
    const QColor ink = isDark ? QColor(Qt::lightGray) : QColor(Qt::darkGray).darker(125);
    pane.SetColor(Sci::SCI_STYLESETBACK, Sci::STYLE_LINENUMBER, margin);
    pane.SetColor(Sci::SCI_STYLESETFORE, Sci::STYLE_LINENUMBER, ink);
    pane.SetColor(Sci::SCI_SETFOLDMARGINCOLOUR, true, margin);
    pane.SetColor(Sci::SCI_SETFOLDMARGINHICOLOUR, true, margin);
    for (const auto& [number, symbol] : foldMarkers) pane.DefineMarker(number, symbol, ground, ink);

    const QColor tip = QToolTip::palette().color(QPalette::Inactive, QPalette::ToolTipBase);
    const bool isTipDark = tip.lightness() < 128;
    pane.SendScintilla(Sci::SCI_CALLTIPSETBACK, tip);
    pane.SendScintilla(Sci::SCI_CALLTIPSETFORE, QColor(isTipDark ? 0xE0E0E0 : 0x303030));
    pane.SendScintilla(Sci::SCI_CALLTIPSETFOREHLT, QColor(isTipDark ? 0x80C8FF : 0x0040FF));
}

void ColorSelectionAndCaret(SciView& pane, const EditorSettings& settings) {
    pane.SetColor(Sci::SCI_SETSELFORE, true, settings.Color(EditorColor::SelectedText));
    pane.SetColor(Sci::SCI_SETSELBACK, true, settings.Color(EditorColor::SelectionBackground));
    pane.SendScintilla(Sci::SCI_SETCARETFORE, settings.Color(EditorColor::Caret));
    pane.SendScintilla(Sci::SCI_SETCARETLINEBACK, settings.Color(EditorColor::CaretLine));
}

// Who has chosen a ground of his own gets that, and his colours as they are.
bool HasUsualPaper(const EditorSettings& settings) {
    const EditorSettings usual;
    return settings.Color(EditorColor::Text) == usual.Color(EditorColor::Text) &&
           settings.Color(EditorColor::Background) == usual.Color(EditorColor::Background);
}

// By the palette, but for what the user has chosen.
void ColorOnDarkGround(SciView& pane, const EditorSettings& settings) {
    ColorSelectionAndCaret(pane);
    const auto isChosen = [&](EditorColor which) {
        return settings.Color(which) != EditorSettings().Color(which);
    };
    if (isChosen(EditorColor::SelectedText) || isChosen(EditorColor::SelectionBackground)) {
        pane.SetColor(Sci::SCI_SETSELFORE, true, settings.Color(EditorColor::SelectedText));
        pane.SetColor(Sci::SCI_SETSELBACK, true, settings.Color(EditorColor::SelectionBackground));
    }
    if (isChosen(EditorColor::Caret))
        pane.SendScintilla(Sci::SCI_SETCARETFORE, ForDarkGround(settings.Color(EditorColor::Caret)));
    if (isChosen(EditorColor::CaretLine))
        pane.SendScintilla(Sci::SCI_SETCARETLINEBACK, AsDarkGround(settings.Color(EditorColor::CaretLine)));
}

} // namespace

void InitializePane(SciView& pane, const Language& language) {
    constexpr int policy = Sci::CARET_SLOP | Sci::CARET_STRICT | Sci::CARET_EVEN;
    for (const unsigned message :
         {Sci::SCI_SETXCARETPOLICY, Sci::SCI_SETYCARETPOLICY, Sci::SCI_SETVISIBLEPOLICY})
        pane.Send(message, policy, caretSlop);
    pane.Send(Sci::SCI_SETMOUSEDWELLTIME, dwellMilliseconds);
    pane.Send(Sci::SCI_SETEOLMODE, Sci::SC_EOL_CRLF);
    SetUpMargins(pane);
    if (language.name.empty())
        pane.Send(Sci::SCI_SETLEXER, Sci::SCLEX_CONTAINER);
    else
        ApplyLexerProperties(pane, language);
    if (language.wordCharacters.empty()) return;
    std::string characters = language.wordCharacters;
    for (int byte = 0x80; byte <= 0xFF; ++byte) characters += static_cast<char>(byte);
    pane.SendText(Sci::SCI_SETWORDCHARS, 0, characters.c_str());
}

void ApplyPaneSettings(SciView& pane, const Language& language, const DesignerSettings& all, bool onPaper) {
    const EditorSettings& settings = all.editor;
    const QFont font = all.Font(PaneFont::ScriptEditor);
    if (language.isScript)
        ApplyScriptStyles(pane, settings, font);
    else
        ApplyStyles(pane, language, font);
    const bool isLifted = !onPaper && HasUsualPaper(settings) && IsDark(pane.palette());
    if (isLifted) LiftStyles(pane);
    ColorMarginsAndTips(pane);
    if (isLifted)
        ColorOnDarkGround(pane, settings);
    else
        ColorSelectionAndCaret(pane, settings);
    pane.Send(Sci::SCI_SETCARETLINEVISIBLE, settings.showCaretLine);
    pane.Send(Sci::SCI_SETTABWIDTH, settings.tabSize);
    pane.Send(Sci::SCI_SETINDENT, std::max(settings.tabSize, 0));
    pane.Send(Sci::SCI_SETUSETABS, settings.useTab);
    pane.Send(Sci::SCI_SETINDENTATIONGUIDES, settings.indentGuide);
    pane.Send(Sci::SCI_SETVIEWWS, settings.visibleWS);
    pane.Send(Sci::SCI_SETVIEWEOL, settings.visibleEOL);
    FitLineNumbers(pane, settings.showLineNo);
}

void FitLineNumbers(SciView& pane, bool areShown) {
    const int digits = std::max(leastDigits, static_cast<int>(std::to_string(pane.GetLineCount()).size()));
    const int width = digits * pane.SendText(Sci::SCI_TEXTWIDTH, Sci::STYLE_LINENUMBER, "9") + numberPadding;
    pane.Send(Sci::SCI_SETMARGINWIDTHN, numberMargin, areShown ? width : 0);
}
