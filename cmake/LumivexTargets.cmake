# Compiler settings that every target shares, and the functions that make our targets.

add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers
    -ffp-contract=off)  # floats are hashed and compared byte for byte
if(LUMIVEX_SANITIZE)
    add_compile_options(-fsanitize=${LUMIVEX_SANITIZE} -fno-omit-frame-pointer
        -fno-sanitize-recover=all)
    add_link_options(-fsanitize=${LUMIVEX_SANITIZE})
endif()

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
    set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()

# lumivex_library(NAME [FOLDERS folder...] [LIBS lib...] [PRIVATE_LIBS lib...])
# A static library of all sources below the folders (default: the current one), found by pattern,
# so that a new file needs no edit here. LIBS reach the users of the library, PRIVATE_LIBS do not.
function(lumivex_library name)
    cmake_parse_arguments(ARG "" "" "FOLDERS;LIBS;PRIVATE_LIBS" ${ARGN})
    if(NOT ARG_FOLDERS)
        set(ARG_FOLDERS .)
    endif()
    set(sources)
    foreach(folder IN LISTS ARG_FOLDERS)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
        list(APPEND sources ${found})
    endforeach()
    if(NOT sources)
        add_library(${name} INTERFACE)
        return()
    endif()
    add_library(${name} STATIC ${sources})
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
    target_link_libraries(${name} PUBLIC ${ARG_LIBS} PRIVATE ${ARG_PRIVATE_LIBS})
endfunction()

# lumivex_test(NAME [DISPLAY] [LIBS lib...])
# One test program of the sources in the current folder, run as one test. DISPLAY gives it an X
# server and a window manager of its own; without it the test also runs under the sanitizers.
function(lumivex_test name)
    cmake_parse_arguments(ARG "DISPLAY" "" "LIBS" ${ARGN})
    if(ARG_DISPLAY AND NOT LUMIVEX_DISPLAY)
        return()
    endif()
    file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
    if(NOT sources)
        return()
    endif()
    add_executable(${name} ${sources})
    target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/Tests)
    target_link_libraries(${name} PRIVATE ${ARG_LIBS} GTest::gmock_main)
    if(ARG_DISPLAY)
        add_test(NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/Tools/with-display $<TARGET_FILE:${name}>)
        set_tests_properties(${name} PROPERTIES LABELS display)
    else()
        add_test(NAME ${name} COMMAND ${name})
    endif()
    set(environment
        LSAN_OPTIONS=suppressions=${CMAKE_SOURCE_DIR}/Tests/leaks.supp
        TSAN_OPTIONS=suppressions=${CMAKE_SOURCE_DIR}/Tests/Support/ThreadSanitizer.supp)
    set_tests_properties(${name} PROPERTIES TIMEOUT 600 ENVIRONMENT "${environment}")
endfunction()

# lumivex_benchmark(NAME [LIBS lib...]): one benchmark program of the current folder, for ./bench.
function(lumivex_benchmark name)
    cmake_parse_arguments(ARG "" "" "LIBS" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_executable(${name} ${sources})
    target_include_directories(${name} PRIVATE ${CMAKE_SOURCE_DIR}/Benchmarks
        ${CMAKE_SOURCE_DIR}/Tests)
    target_link_libraries(${name} PRIVATE ${ARG_LIBS})
    set_property(GLOBAL APPEND PROPERTY LUMIVEX_BENCHMARK_TARGETS ${name})
    set_target_properties(${name} PROPERTIES
        RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/benchmarks)
endfunction()

# lumivex_fuzzer(NAME [LIBS lib...]): one fuzz target of the sources in the current folder.
function(lumivex_fuzzer name)
    cmake_parse_arguments(ARG "" "" "LIBS" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${ARG_LIBS})
    target_link_options(${name} PRIVATE -fsanitize=fuzzer)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/fuzzers)
    add_dependencies(fuzzers ${name})
endfunction()
