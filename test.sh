#!/usr/bin/env bash
# Installs what is missing, builds everything and runs all tests: those of the libraries without windows a second time
# with the sanitizers. Arguments go to CTest, for example "-R core/".
cd "$(dirname "${BASH_SOURCE[0]}")" || exit 1
. scripts/common.sh

install_packages "${build_packages[@]}" "${shader_packages[@]}" libgtest-dev libgmock-dev \
  xvfb openbox xdotool imagemagick iproute2
configure build -DVELK_TESTS=ON
configure build-sanitize -DVELK_SANITIZE=ON
step "Building the program and its tests"
build build
step "Building the tests with sanitizers"
build build-sanitize

step "Testing"
mkdir -p build/all-tests
echo "subdirs(\"$PWD/build\" \"$PWD/build-sanitize\")" >build/all-tests/CTestTestfile.cmake
run_tests=(ctest --test-dir build/all-tests --output-on-failure --no-tests=error -j "$(nproc)" "$@")
if [ -t 1 ]; then
  "${run_tests[@]}" --progress
else
  "${run_tests[@]}" | sed -u -E '/^ *Start +[0-9]+: /d; / Passed +[0-9.]+ sec *$/d'
fi
