# lumivex_shaders(FOLDER HEADER [PACK pack])
# Prepares every variant that a Programs.txt in or below FOLDER lists and puts it into the resource
# pack. HEADER is written at once: the constants through which C++ asks for these programs and no
# others, so that a variant that is asked for and not listed cannot build.
function(lumivex_shaders folder header)
    cmake_parse_arguments(ARG "" "PACK" "" ${ARGN})
    if(ARG_PACK)
        set(ARG_PACK PACK ${ARG_PACK})
    endif()
    cmake_path(ABSOLUTE_PATH folder BASE_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR} NORMALIZE)
    set(tool ${CMAKE_SOURCE_DIR}/Tools/shaders)
    # A second pack takes the files that were made for the first.
    string(MAKE_C_IDENTIFIER "${folder}" place)
    get_property(done GLOBAL PROPERTY LUMIVEX_SHADERS_${place})
    set_property(GLOBAL PROPERTY LUMIVEX_SHADERS_${place} ON)
    file(GLOB_RECURSE tables CONFIGURE_DEPENDS ${folder}/Programs.txt)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${tables} ${tool})
    execute_process(COMMAND ${tool} plan ${folder} ${header}
        OUTPUT_VARIABLE plan OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
    string(REPLACE "\n" ";" lines "${plan}")
    foreach(line IN LISTS lines)
        string(REGEX MATCH "^([^\t]*)\t([^\t]*)\t(.*)$" line "${line}")
        set(source ${folder}/${CMAKE_MATCH_3})
        string(REPLACE "," ";" defines "${CMAKE_MATCH_2}")
        string(REPLACE "," ";" names "${CMAKE_MATCH_1}")
        list(GET names 0 name)
        set(output ${CMAKE_BINARY_DIR}/shaders/${place}/${name})
        if(NOT done)
            cmake_path(GET output PARENT_PATH output_folder)
            file(MAKE_DIRECTORY ${output_folder})
            add_custom_command(OUTPUT ${output}
                COMMAND ${tool} compile ${source} ${CMAKE_SOURCE_DIR}/Lumivex.Resources/Shaders
                    ${output} ${defines}
                DEPENDS ${source} ${tool} DEPFILE ${output}.d
                COMMENT "Checking ${CMAKE_MATCH_3} ${CMAKE_MATCH_2}" VERBATIM)
        endif()
        foreach(name IN LISTS names)
            lumivex_pack_entry(${name} ${output} ${ARG_PACK})
        endforeach()
    endforeach()
endfunction()
