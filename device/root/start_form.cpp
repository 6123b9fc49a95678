#include "device/root/start_form.h"

#include "device/dialogs/device_texts.h"
#include "engine/lang/message_texts.h"
#include "platform/base/files/files.h"

#include <QCryptographicHash>
#include <algorithm>
#include <filesystem>

#include <unistd.h>

namespace {

constexpr char formText[] = R"(//.title = "%s";
Form frmLogin {
	Width = 230;
	Height = 240;
	BgColor = $3333CC;
	Label lblBookmarks {
		X = 8; Y = 47; Height = 18; Width = 105;
		Value = "Bookmarks";
		HorizontalAlign = $LEFT;
		FontSize = 12; FontKind = $STD; FontFace = $BOLD;
		FgColor = $WHITE; BgColor = $3333CC;
	}
	TextBox txURL {
		X = 7; Y = 15; Width &= ^.Width - 62; Height = 22;
		Border = true;
		tabindex = 20;
	}
	Button btnLogin {
		X &= ^.Width - 54; Y = 16; Width = 44; Height = 22;
		AltKey = $ENTER;
		Tabindex = 30;
		Title = "Go";
		FontKind = $STD; FontFace = $BOLD;
		function OnTouch(e) {
			if (^.txURL.Value == "") {
				MessageBox("%s", "yoxbrowser", $OK);
				^.txURL.BgColor = $RED;
				^.txURL.SetFocus();
				return;
			}
			^.Connect(^.txURL.Value);
		}
	}
	Label lblNewCon {
		X = 7; Y = 0; Width = 144; Height = 17;
		Value = "New Connection";
		FontSize = 12; FontKind = $STD; FontFace = $BOLD;
		FgColor = $WHITE; BgColor = $3333CC;
	}
	Label lblShadow1 {
		X = 12; Y = 20; Width &= ^.Width - 18; Height = 25;
		BgColor = $DBLUE;
	}
	FlexView fxBookmark {
		X = 8; Y = 66; Width &= ^.Width - 23; Height &= ^.height - 114;
		TabIndex = 10;
		Border = $TRUE;
		ShowTitle = $FALSE;
		NoPrefix = $TRUE;
		CursorColor = $WHITE; CursorTextColor = $0000CC; CursorCellOpacity = 20;
		TabIndex = 2000;
		FlexRecord fxRec {
			BgColor = $CCCCFF;
			StripedOpacity = 0;
			Border = $TRUE;
			FlexHeader fxNo {
				Numbered = $TRUE;
				Width = 24;
				Border = $TRUE; BorderStyle = $FLATRISED;
			}
			FlexLabel fxServer {
				Width = 400;
				if ($MOBILE) {
					UseTapAndHold = $TRUE;
				}
				function OnDoubleClicked(e) {
					//.frmLogin.Connect(//.frmLogin.bookmarks.getCell(e.row.Position, 0));
				}
				function OnRClicked(e) {
					var position = e.row.Position;
					var choice = //.frmLogin.popupMenu("%s", "-", "%s");
					if (choice == 1) {
						//.frmLogin.Connect(//.frmLogin.bookmarks.getCell(position, 0));
					} else if (choice == 3) {
						//.frmLogin.DeleteBookmark(position);
					}
				}
			}
		}
		function OnCursorMoved(e) {
			if (e.row.Position >= 0) {
				^.txURL.Value = ^.bookmarks.getCell(e.row.Position, 0);
			}
		}
	}
	Label lblShadow2 {
		X = 12; Y = 70; Width &= ^.Width - 18; Height &= ^.height - 106;
		BgColor = $DBLUE;
	}
	Label lblMobile {
		X &= ^.Width - 152; Y &= ^.height - 34; Width = 137; Height = 17;
		FontSize = 10;
		Value = "yoxbrowser";
		FontKind = $STD; FontFace = $BOLD+$ITALIC;
		FgColor = $FFFFCC; BgColor = $3333CC;
		HorizontalAlign = $RIGHT;
	}
	Label lblVYRN {
		X &= ^.Width - 164; Y &= ^.height - 18; Height = 17; Width = 160;
		Value = "Halvane, Inc.";
		FontSize = 10; FontKind = $STD; FontFace = $BOLD;
		FgColor = $CC3333; BgColor = $3333CC;
		HorizontalAlign = $RIGHT;
	}
	CSVDocument bookmarks;

	function OnKeyDown(e) {
		if (e.Key == "RETURN") {
			if (txURL.Value == "") {
				MessageBox("%s", "yoxbrowser", $OK);
				txURL.BgColor = $red;
				txURL.SetFocus();
				return;
			}
			Connect(txURL.Value);
		}
	}
	function Connect(url) {
		//.Login(url);
	}
	function DeleteBookmark(position) {
		var url = bookmarks.getCell(position, 0);
		var text = bookmarks.getCell(position, 1);
		if (text == "") {
			text = url;
		}
		if (MessageBox("%s", "yoxbrowser", $OKCANCEL) == OkSelected) {
			remBookmark(url);
			fxBookmark.DeleteRow(position);
			bookmarks.deleteRow(position);
		}
	}
	function LoadBookmark() {
		var list = getBookmark();
		bookmarks << list;
		fxBookmark.ClearRows();
		if (bookmarks.rows == 0) {
			return;
		}
		var row = fxBookmark.InsertRow(bookmarks.rows);
		for (var i = 0; i < bookmarks.rows; i++) {
			var text = bookmarks.getCell(i, 1);
			if (text == "") {
				text = bookmarks.getCell(i, 0);
			}
			row.fxServer.Value = text;
			row.MoveNext();
		}
	}
	if (!$DESIGNTIME) {
		LoadBookmark();
	}
}
)";

std::string DefaultLoginForm(const DeviceTexts& texts) {
    return FormatMessage(formText, {texts.Narrow(Say::Login), texts.Narrow(Say::NoUrlOnTouch),
                                    texts.Narrow(Say::Connect), texts.Narrow(Say::Delete),
                                    texts.Narrow(Say::NoUrlOnKey),
                                    texts.Narrow(Say::DeleteBookmark, {"\" + text + \""})});
}

// What its first versions wrote, in both languages.
constexpr const char* earlierForms[] = {
    "c839759727d3d2755f24aed3ee14ad51", "40fddf2106540a222a175bbea66d63e5",
    "56284586809b4ce7f0a2500755835562", "d35e4242330384b249ae37c9e605af79"};
constexpr char seal[] = "/* This line keeps the file up to date, until somebody changes it: ";

std::string HashOf(const std::string& text) {
    constexpr int digits = 32;
    return QCryptographicHash::hash(text, QCryptographicHash::Sha256).toHex().first(digits).toStdString();
}

std::string Sealed(const std::string& form) {
    return form + seal + HashOf(form) + " */\n";
}

bool HasBeenChanged(const std::string& text) {
    const size_t end = text.rfind(seal);
    if (end != std::string::npos) return text != Sealed(text.substr(0, end));
    return std::ranges::find(earlierForms, HashOf(text)) == std::end(earlierForms);
}

} // namespace

std::optional<std::string> FindStartForm(const std::string& baseFolder, const std::string& dataFolder,
                                         const DeviceTexts& texts,
                                         const std::function<void(const std::string& name)>& onUnreadable) {
    const std::string installed = baseFolder + "/default/login.ozr", own = dataFolder + "/default/login.ozr";
    if (access(installed.c_str(), R_OK) == 0) return installed;
    if (errno == EACCES) onUnreadable(installed);
    const std::string form = Sealed(DefaultLoginForm(texts));
    const std::optional<std::string> old = plat::ReadFile(own);
    if (old && (*old == form || HasBeenChanged(*old))) return own;
    std::error_code error;
    std::filesystem::create_directories(dataFolder + "/default", error);
    if (!old && std::filesystem::exists(own, error)) return {};
    return !plat::WriteFile(own, form) || old ? std::optional(own) : std::nullopt;
}
