# Used by ./play and ./check. Installs missing packages, configures the build, and sets $root and $build. `compile` then builds
# the given programs, or all.
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd -P)
build=${BUILD:-$root/build}
packages=$root/cmake/packages.txt

installed() { dpkg-query -Wf '${db:Status-Status} ${Package} ${Version}\n' $(cat "$packages") 2>/dev/null | sed -n 's/^installed //p'; }

if command -v apt-get >/dev/null; then                   # on other systems, CMake reports what is missing
  missing=$(installed | cut -d' ' -f1 | grep -vxFf - "$packages" | xargs) || true
  if [ -n "$missing" ]; then
    echo "Installing $missing"
    if [ "$(id -u)" = 0 ]; then asRoot=(sh -c)
    elif command -v sudo >/dev/null; then asRoot=(sudo sh -c)
    else asRoot=(su - -c) && echo "This needs the password of root."; fi
    install="apt-get install --no-install-recommends $missing"
    # A package source that can't be read may not be needed. The timeout waits for other package updates.
    "${asRoot[@]}" "apt-get update -q; DEBIAN_FRONTEND=noninteractive $install -qy -o DPkg::Lock::Timeout=600" || {
      echo "The installation failed; see the lines above. Fix the problem and try again, or run this as root (su -):"
      echo "  $install"
      exit 1
    }
  fi
fi >&2

# The compiler can take 600 MB per job, and some laptops have 16 threads and 8 GB.
: "${JOBS:=$(awk -v most="$(nproc)" '/^MemAvailable/{ n = int($2 / 600000); print n < 1 ? 1 : n < most ? n : most }' /proc/meminfo)}"

mkdir -p "$build"
[ -w "$build" ] || { echo "$build belongs to another user. If you have run \"sudo ./play\" before, delete it: sudo rm -r '$build'" >&2; exit 1; }
exec 9> "$build/lock"
flock -n 9 || { echo "Another build is running here. Waiting for it to finish." >&2; flock 9; }

# Configures again if the folder was moved or the system upgraded.
builtWith="$build $(installed || true)"
if [ "$builtWith" != "$(cat "$build/made-with" 2>/dev/null)" ]; then
  cmake --fresh -S "$root" -B "$build" -G Ninja ${CMAKE_OPTIONS:-} ||
    { echo "Install the packages that are missing. cmake/packages.txt lists all of them by their names in Debian."; exit 1; }
  echo "$builtWith" > "$build/made-with"
  echo "The first build takes up to $((1500 / 60 / JOBS + 1)) minutes."
fi >&2

compile() {
  cmake --build "$build" -j"$JOBS" ${1:+--target "$@"}
  exec 9>&-                                              # lets a waiting build continue
}
