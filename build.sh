#!/usr/bin/env bash
# Installs what is missing and builds: build.sh checked|fast tests|benchmarks|application|catalogue...
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")"

needed=(g++ cmake ninja-build qt6-base-dev libicu-dev rapidjson-dev libxml2-dev zlib1g-dev libcurl4-openssl-dev
  libssl-dev libsqlite3-dev libavahi-client-dev libopenal-dev libsndfile1-dev libmimalloc-dev)
# Without these it builds more slowly, has no tests, and lacks films, documents, some pictures and some letters.
useful=(mold ccache libgtest-dev libnghttp2-dev libbenchmark-dev dbus-daemon qt6-wayland qt6-image-formats-plugins
  poppler-utils chromium-headless-shell chromium-sandbox libnss3-tools fonts-dejavu-core fonts-liberation
  fonts-wqy-microhei fonts-noto-color-emoji)
mkdir -p build
await_turn() {  # Starts at the same moment install and build one after another.
  exec 9>"build/$1.lock"
  flock -w 1 9 && return
  echo "Another start $2. This one goes on after it." >&2
  flock 9
}
missing() {
  local installed
  installed=$(dpkg-query -W -f='${db:Status-Status} ${Package}\n' "$@" 2>/dev/null || true)
  for package; do grep -qx "installed $package" <<<"$installed" || echo "$package"; done
}
await_turn packages "looks for missing packages"
mapfile -t lacking < <(missing "${needed[@]}" "${useful[@]}")
if [ "${lacking[*]}" != "$(cat build/lacking 2>/dev/null)" ]; then  # what can't be had isn't tried with each start
  as_root=$([ "$(id -u)" = 0 ] || echo sudo)
  install() {  # a service that begins now would keep the lock
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
      -o DPkg::Lock::Timeout=600 "$@" >&2 9>&-
  }
  if [ ${#lacking[@]} -gt 0 ] && $as_root true; then
    $as_root apt-get update -qq >&2 || true  # one source that has gone needn't matter
    # A single package that can't be had keeps out all that are asked for with it.
    install "${lacking[@]}" || for package in "${lacking[@]}"; do install "$package" || true; done
    mapfile -t lacking < <(missing "${needed[@]}" "${useful[@]}")
  fi
  if [ -z "$(missing "${needed[@]}")" ]; then
    echo "${lacking[*]}" >build/lacking
  fi
fi
if [ ${#lacking[@]} -gt 0 ]; then
  printf '\nThese packages could not be installed. As root, type\n\n  apt-get install %s\n\n' "${lacking[*]}" >&2
  [ -z "$(missing "${needed[@]}")" ] || exit 1
fi

case $1 in
  checked) options=(-DSANITIZE=ON) ;;
  fast) options=(-DCMAKE_BUILD_TYPE=Release) ;;
esac
await_turn "$1" "is building"
# What was built with other flags, another compiler or another ICU doesn't fit, nor what was copied with its checkout.
origin="$PWD ${CXXFLAGS:-} $(dpkg-query -W g++ libicu-dev)"
[ "$origin" = "$(cat "build/$1/origin" 2>/dev/null)" ] || rm -rf "build/$1"
if ! [ "build/$1/origin" -nt build/lacking ]; then  # with other packages, there may be more to build
  CXX=c++ cmake -G Ninja -S . -B "build/$1" "${options[@]}" >&2
  echo "$origin" >"build/$1/origin"
fi
cmake --build "build/$1" --target "${@:2}" >&2
