# For ./play and ./check: installs what is missing and configures; `compile` then makes the programs that are named, or all.
# Sets $root and $build.
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)
build=${BUILD:-$root/build}
packages=$root/cmake/packages.txt

installed() { dpkg-query -Wf '${db:Status-Status} ${Package} ${Version}\n' $(cat "$packages") 2>/dev/null | sed -n 's/^installed //p'; }

if command -v apt-get >/dev/null; then                   # elsewhere CMake says what is missing
  missing=$(installed | cut -d' ' -f1 | grep -vxFf - "$packages" | xargs) || true
  if [ -n "$missing" ]; then
    echo "Installing $missing"
    if [ "$(id -u)" = 0 ]; then asRoot=(sh -c)
    elif command -v sudo >/dev/null; then asRoot=(sudo sh -c)
    else asRoot=(su - -c) && echo "That takes the password of root."; fi
    install="apt-get install --no-install-recommends $missing"
    # A source that can't be read just now may not be needed, and an update that is running will end.
    "${asRoot[@]}" "apt-get update -q; DEBIAN_FRONTEND=noninteractive $install -qy -o DPkg::Lock::Timeout=600" || {
      echo "That failed; the lines above say why. Start this again once it is mended, or run as root (su -):"
      echo "  $install"
      exit 1
    }
  fi
fi >&2

# A compiler takes 600 MB at times, and there are laptops with 16 threads and 8 GB.
: "${JOBS:=$(awk -v most="$(nproc)" '/^MemAvailable/{ n = int($2 / 600000); print n < 1 ? 1 : n < most ? n : most }' /proc/meminfo)}"

mkdir -p "$build"
[ -w "$build" ] || { echo "$build belongs to somebody else. If that comes from \"sudo ./play\": sudo rm -r '$build'" >&2; exit 1; }
exec 9> "$build/lock"
flock -n 9 || { echo "Something else is being built here; this goes on after it." >&2; flock 9; }

# What was made in another place, or before the system was upgraded, is made anew.
madeWith="$build $(installed || true)"
if [ "$madeWith" != "$(cat "$build/made-with" 2>/dev/null)" ]; then
  cmake --fresh -S "$root" -B "$build" -G Ninja ${CMAKE_OPTIONS:-} ||
    { echo "What the game is built with stands in cmake/packages.txt, by its names in Debian."; exit 1; }
  echo "$madeWith" > "$build/made-with"
  echo "The first build takes up to $((1500 / 60 / JOBS + 1)) minutes; its steps are counted."
fi >&2

compile() {
  cmake --build "$build" -j"$JOBS" ${1:+--target "$@"}
  exec 9>&-                                              # whoever waits goes on
}
