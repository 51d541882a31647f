#include "platform/Graphics/vImage.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <thread>
#include <vector>

// Vectors with the four channels of a pixel, which are processed at once.
using Bytes [[gnu::vector_size(4), gnu::may_alias]] = uint8_t;
using Sums [[gnu::vector_size(16)]] = int32_t;
using Means [[gnu::vector_size(16)]] = float;

static Bytes* row(const vImage_Buffer& b, size_t y) {
  return reinterpret_cast<Bytes*>(static_cast<char*>(b.data) + y * b.rowBytes);
}
static Sums widen(Bytes pixel) { return __builtin_convertvector(pixel, Sums); }

// Divides the rows of a large image among several threads, because a whole screen may have to be blurred for each
// frame.
static void processRows(const vImage_Buffer& image, const std::function<void(int64_t first, int64_t end)>& work) {
  constexpr size_t minPixels = 1 << 16;  // the number of pixels that justifies another thread
  auto threadCount =
      std::clamp<size_t>(image.width * image.height / minPixels, 1, std::max(1u, std::thread::hardware_concurrency()));
  std::vector<std::thread> others;
  auto begin = [&](size_t thread) { return int64_t(image.height * thread / threadCount); };
  for (size_t thread = 1; thread < threadCount; ++thread) others.emplace_back(work, begin(thread), begin(thread + 1));
  work(0, begin(1));
  for (auto& thread : others) thread.join();
}

static void convolve(const vImage_Buffer& source, const vImage_Buffer& destination, uint32_t side, int64_t first,
                     int64_t end) {
  const int64_t reach = side / 2, width = int64_t(source.width), height = int64_t(source.height);
  auto rowAt = [&](int64_t y) { return row(source, size_t(std::clamp<int64_t>(y, 0, height - 1))); };

  std::vector<Sums> columns(source.width);  // for each column, the sum of the pixels at most `reach` rows away
  for (int64_t y = first - reach; y <= first + reach; ++y)
    for (int64_t x = 0; x < width; ++x) columns[size_t(x)] += widen(rowAt(y)[x]);
  auto columnAt = [&](int64_t x) { return columns[size_t(std::clamp<int64_t>(x, 0, width - 1))]; };

  const float part = 1 / (float(side) * float(side));
  for (int64_t y = first; y < end; ++y) {
    Sums sum{};
    for (int64_t x = -reach; x <= reach; ++x) sum += columnAt(x);
    auto to = row(destination, size_t(y));
    for (int64_t x = 0; x < width; ++x) {
      to[x] = __builtin_convertvector(__builtin_convertvector(sum, Means) * part + 0.5f, Bytes);
      sum += columnAt(x + reach + 1) - columnAt(x - reach);
    }
    auto entering = rowAt(y + reach + 1), leaving = rowAt(y - reach);
    for (int64_t x = 0; x < width; ++x) columns[size_t(x)] += widen(entering[x]) - widen(leaving[x]);
  }
}
void vImageBoxConvolve_ARGB8888(const vImage_Buffer& source, const vImage_Buffer& destination, uint32_t side) {
  side = std::min(side, 2047u);  // otherwise the sums could exceed 32 bits
  if (!source.width || !source.height) return;
  processRows(source, [&](int64_t first, int64_t end) { convolve(source, destination, side, first, end); });
}

void blur(const vImage_Buffer& input, const vImage_Buffer& output, double radius) {
  auto side = uint32_t(std::clamp(std::floor(radius * 3 * std::sqrt(2 * M_PI) / 4 + 0.5), 0.0, 1e6)) | 1;
  vImageBoxConvolve_ARGB8888(input, output, side);
  vImageBoxConvolve_ARGB8888(output, input, side);
  vImageBoxConvolve_ARGB8888(input, output, side);
}

void vImageMatrixMultiply_ARGB8888(const vImage_Buffer& source, const vImage_Buffer& destination,
                                   const int16_t matrix[16], int32_t divisor) {
  Means rows[4];
  for (int i = 0; i < 16; ++i) rows[i / 4][i % 4] = float(matrix[i]) / float(divisor);
  processRows(source, [&](int64_t first, int64_t end) {
    for (auto y = size_t(first); y < size_t(end); ++y) {
      auto from = row(source, y), to = row(destination, y);
      for (size_t x = 0; x < source.width; ++x) {
        auto pixel = __builtin_convertvector(from[x], Means);
        Means sum = pixel[0] * rows[0] + pixel[1] * rows[1] + pixel[2] * rows[2] + pixel[3] * rows[3] + 0.5f;
        sum = sum < 0 ? Means{} : sum;
        to[x] = __builtin_convertvector(sum > 255 ? Means{} + 255 : sum, Bytes);
      }
    }
  });
}
