// Filters for buffers of pixels with four 8-bit channels.
#pragma once
#include <cstddef>
#include <cstdint>

struct vImage_Buffer {
  void* data;
  size_t height, width, rowBytes;
};

// Replaces each pixel by the mean of the square around it. `side` is the length of the square. It must be odd, and is
// limited to 2047. Outside of the image, the pixels at its edge are repeated.
void vImageBoxConvolve_ARGB8888(const vImage_Buffer& source, const vImage_Buffer& destination, uint32_t side);

// Approximates a Gaussian blur by three box filters in a row. `radius` is in pixels. The result is in `output`; the
// contents of `input` are overwritten.
void blur(const vImage_Buffer& input, const vImage_Buffer& output, double radius);

// Multiplies each pixel, as a row of four channels, by the matrix, and divides the results by `divisor`. They are
// rounded and clamped to 0...255.
void vImageMatrixMultiply_ARGB8888(const vImage_Buffer& source, const vImage_Buffer& destination,
                                   const int16_t matrix[16], int32_t divisor);
