// Builds a project's class model by importing the archives that it references.
#pragma once

#include "designer/script/classes/ozr_class_manager_p.h"
#include "designer/script/run/script_settings.h"
#include "engine/net/loader/ozr_archive_target.h"

class IOutput;

struct BuiltClassModel {
    ClassModel model; // when one archive fails, it has the classes of none
    // For each archive up to the one that failed; empty for one that says nothing of itself.
    std::vector<OzaInfo> loaded;
};

// The archives are the imports of the settings. The output tells of each.
BuiltClassModel BuildClassModel(const ScriptSettings& settings, IOutput& output);
