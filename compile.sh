#!/bin/sh
# Compiles one source. CMake calls it with the compiler's whole command (see CMakeLists.txt).
previous=
for word; do
  [ "$previous" != -o ] || object=$word
  previous=$word
done
rm -f "$object"  # otherwise a precompiled header would be compiled with its old version, and differ each time

# All checkouts share one cache, so paths below the source folder count as relative. Comparing the precompiled header by
# its inode is much faster than reading it for each source.
export CCACHE_BASEDIR="${0%/*}" CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1 \
  CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
output=$($(command -v ccache) "$@" 2>&1)
result=$?
[ -n "$output" ] || exit $result
printf '%s\n' "$output" >&2
[ $result = 0 ] || exit $result

# .ci/run accepts no warning. Elsewhere, a newer compiler may warn of hundreds of files, so their objects are kept.
if [ "${WARNINGS:-}" = refused ]; then
  rm -f "$object"
  exit 1
fi
