// Creates bar buttons that run a block when they are tapped.
//
//   screen->setRightButton(barButtonItemWithTitleStyleBlock("Done", UIBarButtonItemStyleBordered, [] { ... }));
//
// An existing button without a target can be bound to a block. The binding lasts as long as the current binding
// context.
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

// The block that runs when the button is tapped. It can be replaced at any time.
inline constexpr Attached<QWBarButtonItemBlock> barButtonItemBlock{"block"};
// Any object that the button's creator wants to store in the button.
inline constexpr Attached<Object> barButtonItemUserData{"userData"};

void bindEventWithBlock(const Ref<UIBarButtonItem>& item, QWBarButtonItemBlock block);
