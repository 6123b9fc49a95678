# Writes the source MADE, which holds the text of all FILES.
set(rows "")
foreach(file ${FILES})
  file(READ ${file} text)
  string(APPEND rows "    {\"${file}\", R\"~~(${text})~~\"sv},\n")
endforeach()
file(WRITE ${MADE} "#include \"designer/base/texts/built_in_files.h\"\n\nusing namespace std::literals;\n\n"
     "static constexpr DesignerFile files[] = {\n${rows}};\n\n"
     "std::span<const DesignerFile> BuiltInFiles() {\n    return files;\n}\n")
