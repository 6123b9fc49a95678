// Everything for reading, building and writing documents.
#pragma once

#include "xml/dom/xml_dom_exception.h"
#include "xml/dom/xml_dom_implementation.h"
#include "xml/dom/xml_markup.h"
#include "xml/dom/xml_names.h"
#include "xml/dom/xml_registry.h"
#include "xml/dom/xml_tree_walker.h"
#include "xml/text/xml_parser.h"
#include "xml/xpath/xml_path_selector.h"
