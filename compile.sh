#!/bin/sh
# Compiles one source: CMakeLists.txt puts this before each command of the compiler.
before=
for word; do
  [ "$before" != -o ] || object=$word
  before=$word
done
rm -f "$object"  # a precompiled header would find its former self, and come out as another one

# The cache is shared by all checkouts: paths below the source folder count as relative. Most of the time that an
# unchanged source takes goes into looking through the precompiled header, unless it is known to be the same as before.
export CCACHE_BASEDIR="${0%/*}" CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1 \
  CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
said=$($(command -v ccache) "$@" 2>&1)
result=$?
[ -n "$said" ] || exit $result
printf '%s\n' "$said" >&2
[ $result = 0 ] || exit $result

# A warning stops nobody, and isn't forgotten either: an object that is older than its source is made anew by the next
# build, which warns again. .ci/run takes no warning.
touch -d 2000-01-01 "$object"
[ "${WARNINGS:-}" != refused ]
