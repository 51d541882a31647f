// The view behind an empty list: a spinner while items are loading, then a message. If the catalogue doesn't respond,
// the message says so.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class QWFeedSource;

// Returns null if the list has items, or if nothing is being fetched although there may be more. If `previous` is a
// spinner and is still needed, it is returned again, so that its animation continues.
Ref<UIView> placeholderFor(const Ref<QWFeedSource>& source, const String& emptyMessage, const Ref<UIView>& previous);
Ref<UIView> messageLabelWithText(const String& text);
Ref<UIView> loadingView();

// Shows `next` in the middle of `background`, in place of `shown`.
void replacePlaceholder(Ref<UIView>& shown, const Ref<UIView>& next, const Ref<UIView>& background);
