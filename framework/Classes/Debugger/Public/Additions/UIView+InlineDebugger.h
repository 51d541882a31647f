// The inspector's pages of views: where a view lies, and small pictures of those around it and in it.
#pragma once
#include "framework/Classes/Debugger/Public/Additions/NSObject+InlineDebugger.h"

class UIImage;
class UIView;

// Lists of views, each a row that leads to its picture and to its own page. The caller sets the title.
Ref<QWFormTableViewController> inlineDebuggerForSubViewsOfView(const Ref<UIView>& view);
Ref<QWFormTableViewController> inlineDebuggerForSuperViewsOfView(const Ref<UIView>& view);

String titleForView(const Ref<UIView>& view);
String subTitleForView(const Ref<UIView>& view);
Ref<UIImage> createsImageForView(const Ref<UIView>& view);  // what it draws itself, without what lies in it
Ref<UIImage> createsThumbnailForView(const Ref<UIView>& view);
