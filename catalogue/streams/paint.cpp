// Paints the frames of a film: paint SLUG HEIGHT COUNT. Writes COUNT frames to the standard output, one after the
// other, with four bytes per pixel.
#include <cstdio>
#include <cstdlib>

#include "catalogue/Pictures.h"

int main(int argc, char** argv) {
  constexpr double unitsPerSecond = 0.15;  // how fast clouds, water and figures move
  for (auto& film : films())
    if (argc == 4 && film.slug == argv[1]) {
      int height = atoi(argv[2]), count = atoi(argv[3]);
      for (int i = 0; i < count; ++i) {
        auto frame = frameOf(film, height * 16 / 9 / 2 * 2, height, i / 25.0 * unitsPerSecond);
        fwrite(frame.data(), 1, frame.size(), stdout);
      }
      return 0;
    }
  return fputs("Usage: paint SLUG HEIGHT COUNT\n", stderr), 2;
}
