// Filters over buffers of four 8-bit channels a pixel.
#pragma once
#include <cstddef>
#include <cstdint>

struct vImage_Buffer {
  void* data;
  size_t height, width, rowBytes;
};

// Each pixel becomes the mean of the square around it, whose side is odd. The edge pixels reach on beyond the edges.
void vImageBoxConvolve_ARGB8888(const vImage_Buffer& source, const vImage_Buffer& destination, uint32_t side);

// A blur of that radius, in pixels: three boxes in a row come close to a bell curve. The result is in the second
// buffer; the first is used up.
void blur(const vImage_Buffer& input, const vImage_Buffer& output, double radius);

// Each pixel, a row of four, times the matrix, divided. Results are rounded and kept within 0 and 255.
void vImageMatrixMultiply_ARGB8888(const vImage_Buffer& source, const vImage_Buffer& destination,
                                   const int16_t matrix[16], int32_t divisor);
