// Bar buttons that run a block when they are pressed.
//
//   screen->setRightButton(barButtonItemWithTitleStyleBlock("Done", UIBarButtonItemStyleBordered, [] { ... }));
//
// One that others have made can be bound, for as long as the binding context lasts. It must have no target yet.
//
//   bindEventWithBlock(item, [=] { ... });
#pragma once
#include "platform/UIKit/Bars/UIBarButtonItem.h"

using QWBarButtonItemBlock = std::function<void()>;

Ref<UIBarButtonItem> barButtonItemWithTitleStyleBlock(const String& title, UIBarButtonItemStyle style,
                                                      QWBarButtonItemBlock block);
Ref<UIBarButtonItem> barButtonItemWithImageStyleBlock(const Ref<UIImage>& image, UIBarButtonItemStyle style,
                                                      QWBarButtonItemBlock block);
Ref<UIBarButtonItem> barButtonItemWithTagStyleBlock(int64_t tag, UIBarButtonItemStyle style,
                                                    QWBarButtonItemBlock block);
Ref<UIBarButtonItem> barButtonItemWithSystemItemBlock(UIBarButtonSystemItem item, QWBarButtonItemBlock block);

inline constexpr Attached<QWBarButtonItemBlock> barButtonItemBlock{"block"};  // may be exchanged later
inline constexpr Attached<Object> barButtonItemUserData{"userData"};          // whatever the owner wants to keep there

void bindEventWithBlock(const Ref<UIBarButtonItem>& item, QWBarButtonItemBlock block);
