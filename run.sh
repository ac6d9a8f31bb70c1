#!/usr/bin/env bash
# Installs what is missing, builds Velk Kestrix and starts it. Arguments are files to open.
root=$(cd "$(dirname "${BASH_SOURCE[0]}")" && pwd)
. "$root/scripts/common.sh"

(
  cd "$root"
  install_packages "${build_packages[@]}" "${shader_packages[@]}"
  [ -f build/build.ninja ] || configure build -DVELK_TESTS=OFF
  step "Building"
  build build velk
)
exec "$root/build/bin/velk" "$@"
