// Messages name their source in front: "URL(line): ", "URL[byte]: " or "URL{UTF-16 unit}: ".
#pragma once

#include "designer/project/nodes/pj_file.h"

class CAppRootNode;
class IRunServer;

struct MessageSource {
    QString url; // or a path
    TextPosition position;
};

std::optional<MessageSource> SourceOfMessage(const QString& line);

// "... is not found". The second gives the path of the neighbour that the function may have meant, if there
// is one.
bool IsAboutMissingName(const QString& line);
QString NeighbourMeantBy(const QString& line, IRunServer& server);

// Quietly false when there is nothing to show.
bool JumpToMessageSource(CAppRootNode& root, IRunServer& server, const QString& line);
