// Japanese fonts have no room between their lines, so texts of several lines get some.
#pragma once

class QMessageBox;
class QTextDocument;

namespace plat {

void SpaceLines(QTextDocument& text);
void SpaceLines(QMessageBox& box);    // which has its text already
void FitIntoScreen(QMessageBox& box); // a text that is too long for it scrolls

} // namespace plat
