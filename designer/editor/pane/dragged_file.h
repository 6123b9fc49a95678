// What the project tree says of a dragged file beside its text, which is the path in its own project.
#pragma once

namespace DraggedFile {
constexpr char path[] = "yoxdesigner*PATH", projectFolder[] = "yoxdesigner*FOLDER";
}
