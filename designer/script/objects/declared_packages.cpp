#include "designer/script/objects/declared_packages.h"

#include "engine/classes/member_rows.h"
#include "engine/core/object/object_class.h"

#include <array>

namespace {

using enum OzrDataType;

// No object answers these numbers.
constexpr int firstId = 2000;

constexpr OzrPropertyEntry Setting(const char* name, int number) {
    return {.name = name, .id = static_cast<int16_t>(firstId + number), .type = Number};
}
constexpr OzrMethodEntry Method(const char* name, int number, const char* returnType = "void") {
    return Changes(name, firstId + number, returnType, {0, anyNumber});
}

constexpr OzrPropertyEntry synthesizerProperties[] = {
    Setting("Pitch", 0),
    Setting("Rate", 1),
    Setting("Volume", 2),
    Setting("PostUtteranceDelay", 3),
    ReadOnly("IsSpeaking", firstId + 4, Integer),
    ReadOnly("IsPaused", firstId + 5, Integer),
};
constexpr OzrMethodEntry synthesizerMethods[] = {
    Method("Load", 0),
    Method("Unload", 1),
    Method("StartSpeaking", 2),
    Method("StopSpeaking", 3),
    Method("PauseSpeaking", 4),
    Method("ResumeSpeaking", 5),
    Method("GetAvailableVoices", 6, "Voice[]"),
    Method("GetCurrentVoice", 7, "Voice"),
    Method("SetVoice", 8),
    Method("IsLanguageAvailable", 9, "Number"),
    Method("AddWordToDictionary", 10),
    Method("AddWordToDictionaryWithCSV", 11),
    Method("RemoveWordFromDictionary", 12),
    Method("GetAvailableEngines", 13, "String[]"),
    Method("SetEngine", 14),
    Method("GetCurrentEngine", 15, "String"),
};
constexpr OzrEventEntry synthesizerEvents[] = {
    {.name = "UtteranceStateChanged", .code = firstId, .handler = "OnUtteranceStateChanged"}};

template <size_t count>
constexpr std::array<OzrConstantEntry, count> Numbered(const char* const (&names)[count]) {
    std::array<OzrConstantEntry, count> rows{};
    for (size_t i = 0; i < count; i++) rows[i] = {.name = names[i], .integer = static_cast<int32_t>(i)};
    return rows;
}

constexpr auto synthesizerConstants =
    Numbered({"UTTERANCE_STARTED", "UTTERANCE_FINISHED", "UTTERANCE_CANCELED", "UTTERANCE_SPEAKING",
              "UTTERANCE_PAUSED", "UTTERANCE_RESUMED"});

constexpr OzrPropertyEntry voiceProperties[] = {
    ReadOnly("Gender", firstId, Integer),      ReadOnly("Quality", firstId + 1, Integer),
    ReadOnly("ID", firstId + 2, String),       ReadOnly("VoiceName", firstId + 3, String),
    ReadOnly("Language", firstId + 4, String), ReadOnly("IsNetworkRequired", firstId + 5, Integer),
    ReadOnly("Latency", firstId + 6, Integer),
};
constexpr auto voiceConstants =
    Numbered({"GENDER_UNSPECIFIED", "GENDER_MALE", "GENDER_FEMALE", "QUALITY_VERY_LOW", "QUALITY_LOW",
              "QUALITY_NORMAL", "QUALITY_HIGH", "QUALITY_VERY_HIGH", "LATENCY_VERY_LOW", "LATENCY_LOW",
              "LATENCY_NORMAL", "LATENCY_HIGH", "LATENCY_VERY_HIGH"});

constexpr OzrClassEntry Declared(const char* name, std::span<const OzrPropertyEntry> properties = {},
                                 std::span<const OzrConstantEntry> constants = {}) {
    return {.name = name,
            .flags = {.attachable = true},
            .baseClass = "Object",
            .factory = CreatePlainObject,
            .properties = properties,
            .constants = constants};
}

constexpr OzrClassEntry synthesizerClass = [] {
    OzrClassEntry row = Declared("SpeechSynthesizer", synthesizerProperties, synthesizerConstants);
    row.methods = synthesizerMethods;
    row.events = synthesizerEvents;
    return row;
}();
constexpr OzrClassEntry voiceClass = Declared("Voice", voiceProperties, voiceConstants);
constexpr OzrClassEntry utteranceClass = Declared("Utterance", std::span(synthesizerProperties).first(4));
constexpr OzrClassEntry ftpSessionClass = Declared("ftpSession");

constexpr const OzrClassEntry* speechClasses[] = {&synthesizerClass, &voiceClass, &utteranceClass};
constexpr const OzrClassEntry* ftpClasses[] = {&ftpSessionClass};

} // namespace

const OzrPackageEntry ftpPackage{.name = "ftp", .code = 0x5005, .classes = ftpClasses};
const OzrPackageEntry speechPackage{.name = "speech", .code = 0x500E, .classes = speechClasses};
