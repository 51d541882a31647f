// The inspector's pages for views. They show where a view is in the view hierarchy, and thumbnails of its superviews
// and subviews.
#pragma once
#include "framework/Classes/Debugger/Public/Additions/NSObject+InlineDebugger.h"

class UIImage;
class UIView;

// Creates lists of views. A tap on a row shows the image of that view, and the row's button opens the view's own page.
// The caller sets the title.
Ref<QWFormTableViewController> inlineDebuggerForSubViewsOfView(const Ref<UIView>& view);
Ref<QWFormTableViewController> inlineDebuggerForSuperViewsOfView(const Ref<UIView>& view);

String titleForView(const Ref<UIView>& view);
String subTitleForView(const Ref<UIView>& view);
Ref<UIImage> createsImageForView(const Ref<UIView>& view);  // what the view draws itself, without its subviews
Ref<UIImage> createsThumbnailForView(const Ref<UIView>& view);
