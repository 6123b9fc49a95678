# What `cmake --install` puts under a prefix. The programs find their files, and each other, beside themselves: so
# all of that lies in one folder, and bin holds only links.
set(home lib/yox)
set(programs yoxbrowser yoxdesigner ozrshell ozrform oza yoxgrep)

install(TARGETS ${programs} tevconv RUNTIME DESTINATION ${home} LIBRARY DESTINATION ${home})
install(DIRECTORY tevconv/ DESTINATION ${home} FILES_MATCHING PATTERN *.txt)
# The designer's own texts are built into it.
install(DIRECTORY lang DESTINATION ${home}/settings.v41 PATTERN designer EXCLUDE)
install(DIRECTORY designer/project/profiles/ DESTINATION ${home}/settings.v41/profile)
install(DIRECTORY docs examples DESTINATION share/doc/yox)
install(FILES engine/io/plugins/ozr_plugin.h device/services/yox_library.h
              designer/base/extensions/yoxdesigner_extension.h
        DESTINATION include/yox)
install(FILES README.md DESTINATION share/doc/yox)

# The links are relative, so that the prefix can be moved.
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/links)
foreach(program ${programs})
  file(CREATE_LINK ../${home}/${program} ${CMAKE_BINARY_DIR}/links/${program} SYMBOLIC)
  install(FILES ${CMAKE_BINARY_DIR}/links/${program} DESTINATION bin)
endforeach()
