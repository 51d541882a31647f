// Paints the frames of a film: paint SLUG HEIGHT PICTURES. PICTURES is their number. They are written to the standard
// output one after the other, four bytes a pixel.
#include <cstdio>
#include <cstdlib>

#include "catalogue/Pictures.h"

int main(int argc, char** argv) {
  constexpr double unitsASecond = 0.15;  // how fast clouds, water and figures move
  for (auto& film : films())
    if (argc == 4 && film.slug == argv[1]) {
      int height = atoi(argv[2]), pictures = atoi(argv[3]);
      for (int i = 0; i < pictures; ++i) {
        auto frame = frameOf(film, height * 16 / 9 / 2 * 2, height, i / 25.0 * unitsASecond);
        fwrite(frame.data(), 1, frame.size(), stdout);
      }
      return 0;
    }
  return fputs("Usage: paint SLUG HEIGHT PICTURES\n", stderr), 2;
}
