# The libraries of Lumivex/Source, and the checks that none includes from above and no class uses an
# id twice.

# lumivex_layer(NAME FOLDERS folder... [LIBS lib...])
# A library of all sources below the folders that no earlier layer has taken.
function(lumivex_layer name)
    cmake_parse_arguments(ARG "" "" "FOLDERS;LIBS" ${ARGN})
    get_property(taken DIRECTORY PROPERTY LUMIVEX_LAYER_FOLDERS)
    lumivex_library(${name} FOLDERS ${ARG_FOLDERS} EXCEPT ${taken} LIBS Core ${ARG_LIBS})
    target_include_directories(${name} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR})
    target_precompile_headers(${name} REUSE_FROM StandardHeaders)
    set_property(DIRECTORY APPEND PROPERTY LUMIVEX_LAYER_FOLDERS ${ARG_FOLDERS})
    list(JOIN ARG_FOLDERS , folders)
    list(JOIN ARG_LIBS , libraries)
    set_property(DIRECTORY APPEND PROPERTY LUMIVEX_LAYERS ${name}:${folders}:${libraries})
endfunction()

function(lumivex_check_layers)
    get_property(layers DIRECTORY PROPERTY LUMIVEX_LAYERS)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
    set(tool ${CMAKE_SOURCE_DIR}/Tools/check-includes)
    add_custom_command(OUTPUT includes.checked
        COMMAND ${tool} ${CMAKE_CURRENT_SOURCE_DIR} ${layers}
        COMMAND ${CMAKE_COMMAND} -E touch includes.checked
        DEPENDS ${tool} ${sources} ${CMAKE_CURRENT_LIST_FILE}
        COMMENT "Comparing includes with the table of libraries" VERBATIM)
    set(tool ${CMAKE_SOURCE_DIR}/Tools/check-property-ids)
    add_custom_command(OUTPUT ids.checked
        COMMAND ${tool} ${CMAKE_CURRENT_SOURCE_DIR}
        COMMAND ${CMAKE_COMMAND} -E touch ids.checked
        DEPENDS ${tool} ${sources}
        COMMENT "Looking for property ids that a class uses twice" VERBATIM)
    add_custom_target(source-checks ALL DEPENDS includes.checked ids.checked)
endfunction()
