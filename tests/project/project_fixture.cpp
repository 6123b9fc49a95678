#include "tests/project/project_fixture.h"

#include "designer/base/texts/texts.h"
#include "designer/project/view/project_tree_model.h"

#include <QDialog>
#include <QLineEdit>

void ProjectFixture::SetUp() {
    CreateFolderTree(At(""));
    Start();
}

QString ProjectFixture::SideFile(const QString& stem) const {
    return At(Root().UserIdentity() + '_' + stem + ".ylm");
}

bool ProjectFixture::Holds(const QString& path, std::string_view part) {
    return BytesOf(path).find(part) != std::string::npos;
}

CPjEtcFile& ProjectFixture::File(const QString& name) const {
    auto* file = dynamic_cast<CPjEtcFile*>(Project().FindFileNode(At(name)));
    if (!file) throw std::runtime_error("The project lacks " + name.toStdString());
    return *file;
}

CProject& ProjectFixture::Open(const QString& name) {
    const size_t count = Root().Projects().size();
    Frame().OpenWorkspaces({At(name)});
    Settle();
    return *Root().Projects().at(count);
}

CProject& ProjectFixture::OpenShop() {
    Put(At("A.ozr"), "String a;");
    Put(At("lib/b.ozr"), "String b;/* cut */");
    Put(At("c.ozr"), "String c;");
    Put(At("notes.txt"), "\x83\x81\x83\x82\r\n");
    std::string emptyFolders;
    for (const std::string folder : {"dlg", "form", "pkg", "img", "oza", "res"})
        emptyFolders += "\t\t\t<" + folder + "folder>\n\t\t\t</" + folder + "folder>\n";
    Put(At("Shop.ypm"), Stored(R"(<YoxDesigner fileversion="04.05.00">
	<project name="Shop">
		<class_settings>
			<indexrule start="1" digits="0" />
		</class_settings>
		<files>
			<ozrfolder>
				<ozrfile path="c.ozr" />
				<ozrfile path="lib\b.ozr" />
				<ozrfile path="A.ozr" />
			</ozrfolder>
			<filefolder>
				<file path="notes.txt" />
			</filefolder>
)" + emptyFolders + "\t\t</files>\n\t</project>\n</YoxDesigner>\n"));
    return Open("Shop.ypm");
}

void ProjectFixture::OpenByEnter(const QString& name) {
    Tree().SelectNode(&File(name));
    Tree().setFocus();
    Press("Return");
}

QStringList ProjectFixture::TextsOf(const QAbstractItemModel& model, const QModelIndex& parent) {
    QStringList texts;
    for (int row = 0; row < model.rowCount(parent); row++)
        texts << model.index(row, 0, parent).data().toString();
    return texts;
}

QStringList ProjectFixture::RowsBelow(const CPjNodeBase& node) const {
    const auto& model = static_cast<ProjectTreeModel&>(*Tree().model());
    return TextsOf(model, model.IndexOf(&node));
}

void ProjectFixture::ExpectMessage(int code, const QString& insert, const QString& button) {
    ExpectBox(Tr("message." + std::to_string(code), insert), button);
}

void ProjectFixture::ExpectChoice(const QString& partOfText, const char* buttonText) {
    ExpectBox(partOfText, WithoutMnemonic(Tr(buttonText)));
}

void ProjectFixture::OnDialog(std::function<void(QDialog&)> fill, bool isConfirmed) {
    OnNextDialog([=](QWidget& dialog) {
        fill(static_cast<QDialog&>(dialog));
        PressButton(dialog, isConfirmed ? "OK" : "Cancel");
    });
}

void ProjectFixture::Fill(QDialog& dialog, const char* name, const QString& text) {
    QWidget& field = Find(dialog, name);
    QLineEdit& line = field.inherits("QLineEdit") ? static_cast<QLineEdit&>(field) : Find<QLineEdit>(field);
    line.selectAll();
    QTest::keyClicks(&line, text);
}
