# Files that the program carries in itself. Core::Resource finds them by name.

# lumivex_pack_entry(NAME FILE [PACK pack])
# Puts a file into the resource pack under the given name:
#
#   lumivex_pack_entry(Texts/English.v9l Texts/English.v9l)
#   lumivex_pack_entry(Gx/Shaders/FxaaFS.cso ${CMAKE_CURRENT_BINARY_DIR}/FxaaFS.cso)
#
# A file that the build makes needs its add_custom_command in the same CMakeLists.txt, nothing more;
# the pack is built anew when a file changes. A program gets the pack by linking ResourcePack.
# PACK names another one, such as a small one for a test, which then links that name instead.
function(lumivex_pack_entry name file)
    cmake_parse_arguments(ARG "" "PACK" "" ${ARGN})
    if(NOT ARG_PACK)
        set(ARG_PACK ResourcePack)
    endif()
    cmake_path(ABSOLUTE_PATH file BASE_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR} NORMALIZE)
    set_property(GLOBAL APPEND PROPERTY LUMIVEX_PACKS ${ARG_PACK})
    set_property(GLOBAL APPEND PROPERTY LUMIVEX_${ARG_PACK}_FILES ${file})
    set_property(GLOBAL APPEND_STRING PROPERTY LUMIVEX_${ARG_PACK}_LIST "${name}\t${file}\n")

    get_property(known DIRECTORY PROPERTY LUMIVEX_PACK_FILES SET)
    set_property(DIRECTORY APPEND PROPERTY LUMIVEX_PACK_FILES ${file})
    if(NOT known)
        cmake_language(DEFER CALL lumivex_make_pack_files)
    endif()
endfunction()

# Runs at the end of each folder with entries. What a custom command makes is known to the other
# folders only when a target of its own folder needs it.
function(lumivex_make_pack_files)
    get_property(files DIRECTORY PROPERTY LUMIVEX_PACK_FILES)
    string(MAKE_C_IDENTIFIER "pack_files_${CMAKE_CURRENT_SOURCE_DIR}" target)
    add_custom_target(${target} DEPENDS ${files})
endfunction()

# Runs when all folders have been read.
function(lumivex_make_packs)
    get_property(packs GLOBAL PROPERTY LUMIVEX_PACKS)
    list(APPEND packs ResourcePack)
    list(REMOVE_DUPLICATES packs)
    foreach(name IN LISTS packs)
        get_property(files GLOBAL PROPERTY LUMIVEX_${name}_FILES)
        get_property(list GLOBAL PROPERTY LUMIVEX_${name}_LIST)
        set(pack ${CMAKE_BINARY_DIR}/packs/${name})
        file(CONFIGURE OUTPUT ${pack}.list CONTENT "${list}" @ONLY)
        add_custom_command(OUTPUT ${pack}.pack
            COMMAND ${CMAKE_SOURCE_DIR}/Tools/resource-pack ${pack}.list ${pack}.pack
            DEPENDS ${CMAKE_SOURCE_DIR}/Tools/resource-pack ${pack}.list ${files}
            COMMENT "Building ${name}" VERBATIM)
        file(CONFIGURE OUTPUT ${pack}.cpp @ONLY CONTENT [[
asm(R"(
    .section .rodata
    .balign 16
    .globl resourcePackStart, resourcePackEnd
resourcePackStart:
    .incbin "@pack@.pack"
resourcePackEnd:
    .text
)");
]])
        set_source_files_properties(${pack}.cpp PROPERTIES OBJECT_DEPENDS ${pack}.pack)
        add_library(${name} OBJECT EXCLUDE_FROM_ALL ${pack}.cpp ${pack}.pack)
        # ccache does not see that the pack has changed.
        set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "")
    endforeach()
endfunction()
cmake_language(DEFER DIRECTORY ${CMAKE_SOURCE_DIR} CALL lumivex_make_packs)
