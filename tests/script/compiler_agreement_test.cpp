// The designer's parser against the compiler, on every script that the project has.
#include "designer/script/run/read_script.h"
#include "engine/lang/class_manager_host.h"
#include "engine/lang/code_dump.h"
#include "engine/vm/code/compiled_script.h"
#include "platform/base/files/files.h"
#include "tests/places.h"
#include "tests/script/awkward_scripts.h"
#include "tests/script/script_fixture.h"

#include <QRegularExpression>
#include <filesystem>
#include <gtest/gtest.h>

namespace {

using Paths = std::set<std::string>;

struct Instruction {
    int offset;
    QString name, operands;

    int Target() const { return operands.section('(', 1).chopped(1).toInt(); } // "65 (503)"
};

// Of the script itself: the code of functions and classes is indented.
std::vector<Instruction> InstructionsOf(const OzrData& code) {
    static const QRegularExpression line(R"(^(\d{4,})\t([A-Z_]+)[ \t]*(.*)$)",
                                         QRegularExpression::MultilineOption);
    std::vector<Instruction> instructions;
    for (const QRegularExpressionMatch& each : line.globalMatch(FromNarrow(BytecodeListing(code))))
        instructions.push_back({each.captured(1).toInt(), each.captured(2), each.captured(3)});
    return instructions;
}

// What a jump passes over or repeats belongs to a statement. The jump of a "return" ends the script.
bool IsInStatement(const std::vector<Instruction>& instructions, int offset) {
    for (auto each = instructions.begin() + 1; each != instructions.end(); ++each) {
        const bool jumps = each->name.startsWith('J') || each->name == "EXP_TRY";
        if (jumps && each[-1].name != "OBJ_VAL" && (each->offset < offset) != (each->Target() <= offset))
            return true;
    }
    return false;
}

// The objects and packages that the code makes in any case, in the script itself or in the body of such a
// one.
Paths DeclaredByCode(const OzrData& code) {
    const std::vector<Instruction> instructions = InstructionsOf(code);
    Paths paths;
    std::vector<std::optional<QString>> bodies{"//"};
    std::optional<QString> made; // by the present statement
    for (auto each = instructions.begin(); each != instructions.end(); ++each) {
        if (each->name == "SRC_EOS") made.reset();
        const bool enters = each->name == "MVR" && each->operands == "R0,RX",
                   leaves = each->name == "POP" && each->operands == "RX",
                   makes = each->name == "CRT_OBJ" || each->name == "DEF_PKG";
        if (!(enters || leaves || makes) || IsInStatement(instructions, each->offset)) continue;
        if (enters) bodies.push_back(std::exchange(made, {}));
        if (leaves) bodies.pop_back();
        if (!makes || !bodies.back()) continue;
        made = *bodies.back() + '.' + each[-1].operands.section(')', 1); // "(string)name"
        paths.insert(made->toStdString());
    }
    return paths;
}

void CollectDeclared(const Definition& owner, std::vector<NamePath>& paths) {
    for (const Definition* child : owner.children) {
        if (child->kind != Definition::Kind::Object && child->kind != Definition::Kind::Package) continue;
        paths.push_back(OzrScriptDocument::GetNamePath(*child));
        CollectDeclared(*child, paths);
    }
}

class CompilerAgreement : public testing::Test {
protected:
    void Check(const std::string& text, const std::filesystem::path& folder) {
        ClassManagerHost host(classes);
        const CompiledScript script = CompileText(host, plat::NarrowFromUtf8(text), {});
        if (script.error) return;
        std::vector<NamePath> declared;
        CollectDeclared(OzrScriptDocument(classes, text).Root(), declared);
        Paths parsed;
        for (const NamePath& path : declared) parsed.insert(GetObjectPath(path));
        EXPECT_EQ(parsed, DeclaredByCode(script.code));
        compared += parsed.size();
        if (!declared.empty()) CheckObjects(text, folder, declared);
    }

    void CheckObjects(const std::string& text, const std::filesystem::path& folder,
                      const std::vector<NamePath>& declared) {
        OpenScript open(text);
        open.settings.target = {0};
        for (const auto& file : std::filesystem::recursive_directory_iterator(folder))
            open.files->byPath["/app/" + file.path().lexically_relative(folder).string()] =
                plat::ReadFile(file.path()).value_or("");
        const bool runs = open.script.FollowEditor(); // many use what only a runtime does
        EXPECT_TRUE(runs || folder != SourcePath("examples/shop")) << open.output.text;
        if (!runs) return;
        const bool deletes = FromUtf8(text).contains("delete", Qt::CaseInsensitive);
        for (const NamePath& path : declared) {
            if (open.script.Definitions()->FindDefinition({path[0]})->kind == Definition::Kind::Package)
                continue;
            const OzrObject* object = open.script.FindObject(path);
            EXPECT_TRUE(object ? open.script.HasObjectDefinition(*object) : deletes) << GetObjectPath(path);
            living += object != nullptr;
        }
    }

    const OzrClassManagerD classes{{0}};
    size_t compared = 0, living = 0;
};

TEST_F(CompilerAgreement, InEveryScriptOfTheProject) {
    for (const char* folder : {"tests", "examples"})
        for (const auto& file : std::filesystem::recursive_directory_iterator(SourcePath(folder))) {
            if (file.path().extension() != ".ozr") continue;
            SCOPED_TRACE(file.path());
            Check(ReadScript(*plat::ReadFile(file.path()), {0}), file.path().parent_path());
        }
    EXPECT_GT(living, 150u);
}

TEST_F(CompilerAgreement, InAwkwardScripts) {
    const plat::TempFolder folder;
    ASSERT_FALSE(plat::WriteFile(folder.Name() + "/lib.ozr", AwkwardFile::library));
    std::vector<std::string> texts = awkwardScripts;
    texts.push_back(
        "Form F { if (X) Label no; else { Form no2 { Label no; } } while (0) Label no3; Form a;"
        "a { Label no; } try { Label no4; } catch (e) { Label no5; } do Label no6; while (0);"
        "switch (1) { case 1: Label no7; } Form z = X ? 1 : 2 { Label y; if (X) return; } Label b; }");
    for (unsigned seed = 0; seed < 50; seed++) {
        Choices choices = Choices::AtRandom(seed);
        texts.push_back(ReadScript(AwkwardFile(choices, encodingUtf8).bytes, {0}));
    }
    for (const std::string& text : texts) {
        SCOPED_TRACE(text);
        Check(text, folder.Name());
    }
    EXPECT_EQ(living, compared);
    EXPECT_GT(living, 200u);
}

} // namespace
