# Compiler settings that every target shares, and the functions that make our targets.

add_compile_options(-Wall -Wextra -Wno-missing-field-initializers
    -ffp-contract=off)  # floats are hashed and compared byte for byte
# With a precompiled header GCC 12 sees overflows in std::string and std::atomic where there are none.
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
    add_compile_options(-Wno-array-bounds -Wno-stringop-overflow)
endif()
# Qt needs it, and a precompiled header serves libraries and programs only when they agree in it.
add_compile_options(-fPIC -fno-semantic-interposition)
if(LUMIVEX_SANITIZE)
    add_compile_options(-w)  # sanitizers bring false warnings; the release build has the true ones
    add_compile_options(-fsanitize=${LUMIVEX_SANITIZE} -fno-omit-frame-pointer
        -fno-sanitize-recover=all)
    add_link_options(-fsanitize=${LUMIVEX_SANITIZE})
endif()

find_program(CCACHE ccache)
if(CCACHE)
    # It would read the precompiled headers anew for every file, which takes longer than to compile some.
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_INODECACHE=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
    set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
    if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
        # With the time in its precompiled header, no build would find what the last one has left there.
        add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
    endif()
endif()

find_program(MOLD mold)
if(MOLD AND NOT LUMIVEX_FUZZERS)
    add_link_options(-fuse-ld=mold)
endif()

# lumivex_precompile(NAME header...): compiles headers once, for all targets that reuse them from
# NAME. Only headers of the system, which never change and are the same for every checkout.
function(lumivex_precompile name)
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/Empty.cpp CONTENT "")
    add_library(${name} OBJECT ${CMAKE_BINARY_DIR}/Empty.cpp)
    target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()
set(standard_headers <algorithm> <array> <atomic> <bit> <chrono> <cmath> <condition_variable>
    <cstring> <functional> <limits> <map> <memory> <mutex> <numbers> <optional> <set> <span>
    <string> <thread> <unordered_map> <unordered_set> <utility> <vector>)
lumivex_precompile(StandardHeaders ${standard_headers})

# lumivex_library(NAME [FOLDERS folder...] [EXCEPT folder...] [LIBS lib...] [PRIVATE_LIBS lib...])
# A static library of all sources below the folders (default: the current one), found by pattern,
# so that a new file needs no edit here. LIBS reach the users of the library, PRIVATE_LIBS do not.
function(lumivex_library name)
    cmake_parse_arguments(ARG "" "" "FOLDERS;EXCEPT;LIBS;PRIVATE_LIBS" ${ARGN})
    if(NOT ARG_FOLDERS)
        set(ARG_FOLDERS .)
    endif()
    set(sources)
    foreach(folder IN LISTS ARG_FOLDERS)
        file(GLOB_RECURSE found CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.h)
        list(APPEND sources ${found})
    endforeach()
    foreach(folder IN LISTS ARG_EXCEPT)
        file(GLOB_RECURSE found ${folder}/*.cpp ${folder}/*.h)
        list(REMOVE_ITEM sources ${found} "")
    endforeach()
    if(NOT sources)
        set(sources ${CMAKE_BINARY_DIR}/Empty.cpp)
    endif()
    add_library(${name} STATIC ${sources})
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
    target_link_libraries(${name} PUBLIC ${ARG_LIBS} PRIVATE ${ARG_PRIVATE_LIBS})
endfunction()

set(sanitizer_options
    # It takes some blocks of thread-local memory for others by their address, and crashes over them.
    ASAN_OPTIONS=intercept_tls_get_addr=0
    LSAN_OPTIONS=suppressions=${CMAKE_SOURCE_DIR}/Tests/leaks.supp
    TSAN_OPTIONS=suppressions=${CMAKE_SOURCE_DIR}/Tests/Support/ThreadSanitizer.supp)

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
    target_precompile_headers(${name} REUSE_FROM TestHeaders)
    if(ARG_DISPLAY)
        add_test(NAME ${name} COMMAND ${CMAKE_SOURCE_DIR}/Tools/with-display $<TARGET_FILE:${name}>)
        # One that has missed a key waits for ever, and must leave time for its second try.
        set_tests_properties(${name} PROPERTIES LABELS display TIMEOUT 400)
    else()
        add_test(NAME ${name} COMMAND ${name})
        set_tests_properties(${name} PROPERTIES TIMEOUT 1200)
    endif()
    set_tests_properties(${name} PROPERTIES ENVIRONMENT "${sanitizer_options}")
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

# lumivex_fuzzer(NAME [LIBS lib...])
# One fuzz target of the sources in the current folder. As a test it runs for ten seconds, with inputs
# of any length from the start. Its seed and its place in memory stay the same, and so what has failed
# fails again.
function(lumivex_fuzzer name)
    cmake_parse_arguments(ARG "" "" "LIBS" ${ARGN})
    file(GLOB sources CONFIGURE_DEPENDS *.cpp)
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${ARG_LIBS})
    target_link_options(${name} PRIVATE -fsanitize=fuzzer -no-pie)
    set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/fuzzers)
    add_dependencies(fuzzers ${name})
    add_test(NAME ${name} COMMAND $<TARGET_FILE:${name}>
        -max_total_time=10 -seed=1 -len_control=0 -timeout=120 -malloc_limit_mb=600
        -verbosity=0 -print_funcs=0 -artifact_prefix=$<TARGET_FILE:${name}>-)
    set_tests_properties(${name} PROPERTIES ENVIRONMENT "${sanitizer_options}")
endfunction()
