// The real designer, and a folder for the projects of a test.
#pragma once

#include "designer/editor/documents/doc_base.h"
#include "designer/project/model/project.h"
#include "designer/project/nodes/pj_etc_file.h"
#include "designer/project/project_room.h"
#include "designer/project/view/project_tree.h"
#include "tests/designer/fixture/designer_test.h"
#include "tests/project/test_files.h"

#include <QDialog>
#include <QTest>

class ProjectFixture : public DesignerTest {
protected:
    void SetUp() override;

    QString At(const QString& name) const { return Path("work") + '/' + name; }
    QString SideFile(const QString& stem = "Shop") const;
    static bool Holds(const QString& path, std::string_view part);

    CAppRootNode& Root() const { return Get<ProjectRoom>().Root(); }
    CProjectTree& Tree() const { return Get<ProjectRoom>().View().Tree(); }
    CProject& Project() const { return *Root().Projects().at(0); }
    CPjEtcFile& File(const QString& name) const;

    CProject& Open(const QString& name);
    CProject& OpenShop(); // c.ozr, lib/b.ozr, A.ozr and notes.txt
    void OpenByEnter(const QString& name);

    static QStringList TextsOf(const QAbstractItemModel& model, const QModelIndex& parent = {});
    QStringList RowsBelow(const CPjNodeBase& node) const;

    void ExpectMessage(int code, const QString& insert = {}, const QString& button = "OK");
    void ExpectChoice(const QString& partOfText, const char* buttonText);
    // Fills the next dialog in, then presses OK or Cancel.
    void OnDialog(std::function<void(QDialog&)> fill, bool isConfirmed = true);
    static void Fill(QDialog& dialog, const char* field, const QString& text); // by typing
};
