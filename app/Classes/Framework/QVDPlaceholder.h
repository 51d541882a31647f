// What stands behind a list while it is empty: a spinner as long as something is on its way, then a message,
// also where nobody has answered: whoever shows the list asks again by itself.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class QWFeedSource;

// Nothing for a list that isn't empty, or of which nobody knows. A spinner that is there already goes on.
Ref<UIView> placeholderFor(const Ref<QWFeedSource>& source, const String& emptyMessage, const Ref<UIView>& former);
Ref<UIView> messageLabelWithText(const String& text);
Ref<UIView> loadingView();

// In the middle of the background, in place of the one that is there.
void replacePlaceholder(Ref<UIView>& shown, const Ref<UIView>& next, const Ref<UIView>& background);
