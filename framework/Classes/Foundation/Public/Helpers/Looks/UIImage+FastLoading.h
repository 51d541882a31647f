// Files that hold an image's pixels as they are, so that it loads without being decoded.
#pragma once
#include "platform/Graphics/UIImage.h"

void writeFastLoadingContentsToFile(const Ref<UIImage>& image, const String& path);
Ref<UIImage> fastLoadingImageWithContentsOfFile(const String& path);  // empty for a missing or damaged file
