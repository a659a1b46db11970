# For ./play and ./check: installs what is missing and configures. Sets $root and $build.
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
build=${BUILD:-$root/build}

if command -v apt-get >/dev/null; then                   # elsewhere CMake says what is missing
  missing=$(for p in $(cat "$root/cmake/packages.txt"); do dpkg -s "$p" >/dev/null 2>&1 || echo "$p"; done)
  if [ -n "$missing" ]; then
    sudo=$([ "$(id -u)" = 0 ] || echo sudo)
    echo "Installing:" $missing
    $sudo apt-get update -qq
    DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends $missing >/dev/null
  fi
fi
place=$(sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "$build/CMakeCache.txt" 2>/dev/null || true)
if ! [ -f "$build/build.ninja" ] || ! [ "$place" -ef "$build" ]; then  # new, or moved from there
  cmake --fresh -S "$root" -B "$build" -G Ninja ${CMAKE_OPTIONS:-}
fi
