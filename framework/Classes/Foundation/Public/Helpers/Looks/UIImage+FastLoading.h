// Write and read files with the uncompressed pixels of an image, which load without decoding.
#pragma once
#include "platform/Graphics/UIImage.h"

void writeFastLoadingContentsToFile(const Ref<UIImage>& image, const String& path);
Ref<UIImage> fastLoadingImageWithContentsOfFile(const String& path);  // null if the file is missing or damaged
