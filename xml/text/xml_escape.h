// How texts are written into markup so that they can be read back.
#pragma once

#include "xml/text/xml_width.h"

template <class Text>
void xmlAppendText(Text& out, xmlView<Text> text);
// Readers turn plain line breaks and tabs in attributes into blanks, so these are written as references.
template <class Text>
void xmlAppendAttributeValue(Text& out, xmlView<Text> value);
// A whole section; a text instead, when it has control characters.
template <class Text>
void xmlAppendCDATA(Text& out, xmlView<Text> data);
// The rest have no escapes: what would end them early is taken apart.
template <class Text>
void xmlAppendComment(Text& out, xmlView<Text> data);
template <class Text>
void xmlAppendInstruction(Text& out, xmlView<Text> data);
