#include <cstdio>

#include "framework/Classes/Foundation/Public/Helpers/Looks/UIColor+Components.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/UIView+QWDebug.h"
#include "platform/Runtime/Values/Format.h"
#include "platform/Runtime/Values/NSArray.h"
#include "platform/Runtime/Values/NSString.h"

static String describeBackground(const UIView& view) {
  auto color = view.backgroundColor();
  if (!color) return "";
  if (auto name = view.backgroundColorSystemColorName()) return format(",bck:%@", name);
  if (!canProvideRGBComponents(color)) return format(",bck:0 0 0 %g", alpha(color));  // a pattern image
  return format(",bck:%g %g %g %g", red(color), green(color), blue(color), alpha(color));
}

void appendViewHierarchyForViewIndentStringInString(const Ref<UIView>& view, const String& indent,
                                                    const Ref<NSMutableString>& text) {
  String before = indent ? indent : "";
  text->appendString(format("%@+- %@(name:%@,tag:%ld%@)\n", before, view->isa().name(), viewName(*view), view->tag(),
                            describeBackground(*view)));

  auto superview = view->superview();
  bool hasNext = superview && superview->subviews()->lastObject() != view;
  auto below = format("%@%s", before, hasNext ? "| " : "  ");
  auto subviews = view->subviews();
  for (auto& subview : *subviews) appendViewHierarchyForViewIndentStringInString(as<UIView>(subview), below, text);
}

String viewHierarchy(const Ref<UIView>& view) {
  auto text = make<NSMutableString>();
  appendViewHierarchyForViewIndentStringInString(view, {}, text);
  return text;
}
void printViewHierarchy(const Ref<UIView>& view) { std::printf("%s", viewHierarchy(view)->utf8().c_str()); }
