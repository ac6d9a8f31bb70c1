#!/bin/sh
# Runs a command with stand-ins for Docking Station and Creatures 2 beside it. They end when it ends.
# Usage: with-test-games.sh BUILD_FOLDER COMMAND [ARGUMENT...]
set -e
build=$1
shift
cmake --build "$build" --target standin_engine standin_bridge trygame >/dev/null
"$build/standins/lc2e" "$build/test-games/Docking Station" >/dev/null &
"$build/standins/standin_bridge" --game 2 "$build/test-games/Creatures 2" >/dev/null &
exec "$@"
