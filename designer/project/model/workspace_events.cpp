// The build makes the code of signals only for headers that have a source.
#include "designer/project/model/workspace_events.h"
