#include "designer/editor/aids/doc_comment.h"

#include "designer/editor/script_file.h"
#include "designer/script/classes/ozr_class_manager_p.h"
#include "designer/script/text/structure_xml.h"

std::optional<DocCommentRequest> RequestDocComment(const IScriptFile& file, std::string_view text,
                                                   size_t caret) {
    const ClassModel classes = file.ClassModel();
    const OzrScriptDocument document(*classes, std::string(text));
    const Definition* definition = document.FindDefinitionAt(caret, true);
    if (!definition) return {};
    return DocCommentRequest{"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n\r\n<ozr>\r\n" +
                                 DefinitionXml(document, *definition) + "\r\n</ozr>",
                             definition->whole.begin};
}
