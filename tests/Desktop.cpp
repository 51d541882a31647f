// The desktop is ready before any test begins: one that draws on another thread must not wait for a main one that waits
// for it.
#include "platform/Graphics/Qt.h"

[[maybe_unused]] static const bool ready = (needQt(), true);
