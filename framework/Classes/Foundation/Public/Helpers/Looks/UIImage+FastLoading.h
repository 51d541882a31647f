// Writes and reads files with the uncompressed pixels of an image, which load without decoding.
#pragma once
#include "platform/Graphics/UIImage.h"

void writeFastLoadingContentsToFile(const Ref<UIImage>& image, const String& path);
// Returns null if the file is missing or damaged, or if its path isn't ASCII.
Ref<UIImage> fastLoadingImageWithContentsOfFile(const String& path);
