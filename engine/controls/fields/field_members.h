// The rows that the five fields share.
#pragma once

#include "engine/controls/control_members.h"

inline constexpr OzrConstantEntry inputModes[] = {
    Named("$STD", 0),        Named("$NUMERIC", 1),   Named("$ALPHA", 2),    Named("$SYMBOL", 4),
    Named("$KANA", 8),       Named("$DNUMERIC", 16), Named("$DALPHA", 32),  Named("$DSYMBOL", 64),
    Named("$DKANA", 128),    Named("$DHIRA", 256),   Named("$DKANJI", 512), Named("$HANKAKU", 15),
    Named("$ZENKAKU", 1008), Named("$KANJI", 944),
};

// The lower half is for the input method, the upper one for the soft input panel.
inline constexpr OzrConstantEntry imeModes[] = {
    Named("$STD", 0),
    Named("$ALPHA", 2),
    Named("$KANA", 8),
    Named("$DALPHA", 32),
    Named("$DKANA", 128),
    Named("$DHIRA", 256),
    Named("$CLOSE", 0x1000),
    Named("$OPEN", 0x2000),
    Named("$SIP_HIRAKATA", 0x10000),
    Named("$SIP_ROMAJI", 0x20000),
    Named("$SIP_KEYBOARD", 0x30000),
    Named("$SIP_HWINPUT", 0x40000),
    Named("$SIP_ENUMBER", 0x50000),
    Named("$SIP_BUSYU", 0x60000),
    Named("$SIP_SOKAKU", 0x70000),
    Named("$SIP_HWSEARCH", 0x80000),
    Named("$SIP_PREDICTIVE", 0x90000),
    Named("$SIP_USER1", 0xA0000),
    Named("$SIP_USER2", 0xB0000),
    Named("$SIP_USER3", 0xC0000),
    Named("$SIP_UPPER", 0x100000),
    Named("$SIP_AUTOPOS", 0x200000),
    Named("$SIP_CLOSE", 0x10000000),
    Named("$SIP_OPEN", 0x20000000),
};

// Before version 3.1 the list had no name for 0, and ended with the user's panels.
inline constexpr auto oldImeModes = [] {
    std::array<OzrConstantEntry, 20> modes{Named("0", 0)};
    for (size_t i = 1; i < modes.size(); i++) modes[i] = imeModes[i];
    return modes;
}();

constexpr std::array<OzrPropertyEntry, 2> ImeModeProperties(const OzrPropertyEntry::Range* range) {
    std::array rows{Declared(IntegerProperty("IMEMode", ControlId::ImeMode, range, imeModes)),
                    Declared(IntegerProperty("IMEMode", ControlId::ImeMode, range, oldImeModes))};
    rows[0].api = {.low = 0x310};
    rows[1].api = ApiRange::OldFormBefore(0x310);
    return rows;
}

inline constexpr auto undecidedLooks = NumberedNames({"$STD", "$BgColor", "$FgColor", "$Reverse"});
inline constexpr auto helperModes = NumberedNames({"$STD", "$POPUP_OFF", "$POPUP_ON"});
inline constexpr OzrPropertyEntry::Range lengthRange{0, 3000}, inputModeRange{0, 2048},
    imeModeRange{0, 0x21180000};

inline constexpr OzrPropertyEntry maxLengthProperty =
    Declared(IntegerProperty("MaxLength", DisplayId::MaxLength, &lengthRange));
inline constexpr OzrPropertyEntry inputModeProperty =
    Declared(IntegerProperty("InputMode", ControlId::InputMode, &inputModeRange, inputModes));
inline constexpr OzrPropertyEntry autoTabProperty =
    IntegerProperty("AutoTab", ControlId::AutoTab, &flagRange);
inline constexpr OzrPropertyEntry useHelperProperty =
    Declared(IntegerProperty("UseHelper", ControlId::UseHelper, nullptr, helperModes));
// Nothing is wrong with a field until it has been left.
constexpr OzrPropertyEntry InvalidMark(const char* name, int id) {
    OzrPropertyEntry row = ReadOnly(name, id, OzrDataType::Boolean);
    row.constants = falseTrue;
    return row;
}
inline constexpr OzrPropertyEntry editTextProperty =
    ReadOnly("EditText", ControlId::EditText, OzrDataType::String);

inline constexpr auto fieldProperties = JoinRows(
    std::array{Declared(FlagProperty("Border", DisplayId::Border, trueFalse))},
    ImeModeProperties(&imeModeRange),
    std::array{
        Declared(IntegerProperty("SIPMode", ControlId::SipMode, nullptr)),
        FlagProperty("Editable", DisplayId::Editable, trueFalse),
        titleProperty,
        toolTipProperty,
        tapAndHoldProperty,
    },
    declaredAlignProperties, declaredFontProperties, colorProperties, displayProperties, focusProperties);

inline constexpr auto fieldEvents = JoinRows(touchEvents, rightClickedEvent, focusEvents, displayEvents);
inline constexpr auto lineFieldEvents = JoinRows(clickedEvent, fieldEvents);

inline constexpr OzrMethodEntry setMarginsMethod =
    Acts("SetMargins", ControlMethod::SetMargins, "void", 2, "left, right");
inline constexpr OzrMethodEntry showHelperMethod = Acts("ShowHelper", ControlMethod::ShowHelper, "void");
// Other devices have these two.
inline constexpr std::array selectionMethods = {
    Reads("GetSelection", ControlMethod::GetSelection, "integer", {0, 1}, "which"),
    Acts("SetSelection", ControlMethod::SetSelection, "void", {0, 2}, "start, end")};
