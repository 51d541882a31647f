// Creates bar buttons that run a block when they are pressed.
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

inline constexpr Attached<QWBarButtonItemBlock> barButtonItemBlock{"block"};  // can be replaced at any time
inline constexpr Attached<Object> barButtonItemUserData{
    "userData"};  // any object that the button's creator wants to store with it

void bindEventWithBlock(const Ref<UIBarButtonItem>& item, QWBarButtonItemBlock block);
