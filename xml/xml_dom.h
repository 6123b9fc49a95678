// Everything for reading, building and writing documents.
#pragma once

#include "xml/xml_dom_exception.h"
#include "xml/xml_dom_implementation.h"
#include "xml/xml_markup.h"
#include "xml/xml_names.h"
#include "xml/xml_parser.h"
#include "xml/xml_path_selector.h"
#include "xml/xml_registry.h"
#include "xml/xml_tree_walker.h"
