#include <algorithm>

#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindings.h"
#include "framework/Classes/Debugger/Public/Additions/UIView+InlineDebugger.h"
#include "framework/Classes/Debugger/Public/QWInlineDebuggerOverlay.h"
#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIImage+QWUIImageTransformationsAdditions.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Styles/NSObject+QWStyle.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormBindedCollectionSection.h"
#include "framework/Classes/UI/Public/Table/TableViewCellController/Additions/QWTableViewCellController+Menus.h"
#include "platform/CoreAnimation/CALayer.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIGraphics.h"
#include "platform/UIKit/Views/UIImageView.h"

using Page = Ref<QWFormTableViewController>;
using Row = Ref<QWTableViewCellController>;
using View = const Ref<UIView>&;

// ---- title, details and image of a view

String titleForView(View view) {
  auto name = viewName(*view);
  String className = view->isa().name();
  return name && name->length() ? format("%@ - %@", className, name) : className;
}
String subTitleForView(View view) {
  auto pieces = make<NSMutableArray>();
  if (view->hidden()) pieces->addObject("(hidden)");
  if (view->tag()) pieces->addObject(format("(tag:%ld)", view->tag()));
  pieces->addObject(format("(frame:%@)", box(view->frame())));
  auto style = appliedStyle(*view);
  if (!style || isEmpty(style)) pieces->addObject("(No Stylesheet)");
  return pieces->componentsJoinedByString(",");
}
Ref<UIImage> createsImageForView(View view) {
  if (auto contents = as<CGImage>(view->layer()->contents())) return UIImage::imageWithCGImage(contents);
  auto bounds = view->bounds();
  UIGraphicsBeginImageContextWithOptions(bounds.size, false, 1);
  if (UIGraphicsGetCurrentContext()) view->drawRect(bounds);
  auto image = UIGraphicsGetImageFromCurrentImageContext();
  UIGraphicsEndImageContext();
  return image;
}
Ref<UIImage> createsThumbnailForView(View view) { return imageFittedIntoSize(createsImageForView(view), {40, 40}); }

// ---- lists of views

static Ref<UIViewController> imageScreen(View view) {
  auto screen = make<QWViewController>();
  screen->setViewDidLoadBlock([view](auto& screen) {
    auto ground = screen->view();
    auto picture = make<UIImageView>(createsImageForView(view));
    picture->setFrame(ground->bounds());
    picture->setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    picture->setContentMode(UIViewContentModeScaleAspectFit);
    ground->setBackgroundColor(UIColor::groupTableViewBackgroundColor());
    ground->addSubview(picture);
  });
  return screen;
}

static int64_t levelsBetween(View from, View to) {
  int64_t steps = 0;
  for (auto view = from; view && view != to; view = view->superview()) ++steps;
  return steps;
}

static void addImageBorder(const Ref<UIView>& image) {
  auto layer = image->layer();
  layer->setShadowColor(UIColor::blackColor()->CGColor());
  layer->setShadowOpacity(0.6);
  layer->setShadowOffset({0, 2});
  layer->setShadowRadius(2);
  layer->setCornerRadius(3);
  layer->setBorderWidth(0.5);
  layer->setBorderColor(UIColor::colorWithRedGreenBlueAlpha(0.7, 0.7, 0.7, 1)->CGColor());
}

static void bindRowToView(const Row& row, View listed) {
  QWBindingsContext context(row);
  auto show = [&](const Object& object, Key key, void (*update)(QWTableViewCellController & row, View listed)) {
    bindWithBlock(object, key,
                  [row = Weak<QWTableViewCellController>(row), listed = Weak<UIView>(listed), update](auto&) {
                    auto shownBy = row.get();
                    auto view = listed.get();
                    if (shownBy && view) update(*shownBy, view);
                  });
  };
  show(listed, "name", [](auto& row, View view) { row.setText(titleForView(view)); });
  for (auto key : {"hidden", "tag"})
    show(listed, key, [](auto& row, View view) { row.setDetailText(subTitleForView(view)); });
  show(listed->layer(), "contents", [](auto& row, View view) { row.setImage(createsThumbnailForView(view)); });
}

static Row rowForView(View listed, View inspected, bool isInside) {
  auto row = make<QWTableViewCellController>();
  row->setCellStyle(QWTableViewCellStyleSubtitle);
  row->setText(titleForView(listed));
  row->setDetailText(subTitleForView(listed));
  row->setImage(createsThumbnailForView(listed));
  row->setAccessoryType(UITableViewCellAccessoryDetailDisclosureButton);
  row->setIndentationLevel(isInside ? levelsBetween(listed, inspected) : levelsBetween(inspected, listed));
  row->setSetupBlock([inspected](auto&, auto& cell) {
    addImageBorder(cell->imageView());
    cell->setAlpha(std::max(0.3, inspected->alpha()));  // the rows of a transparent view stay readable
  });
  row->setSelectionBlock([listed](auto& row) { pushFromRow(row, imageScreen(listed)); });
  row->setAccessorySelectionBlock(
      [listed](auto& row) { pushFromRow(row, inlineDebuggerForObject(listed->isa(), listed)); });
  bindRowToView(row, listed);
  return row;
}

static Page pageWithViews(const String& name, const Ref<QWCollection>& views, View inspected, bool isInside) {
  auto factory = QWCollectionCellControllerFactory::factory();
  factory->addItemForObjectOfClassWithControllerCreationBlock(
      UIView::theClass(),
      [inspected, isInside](auto& listed, auto&) { return rowForView(as<UIView>(listed), inspected, isInside); });
  auto page = inlineDebuggerNamed(name);
  page->addSections(arrayOf(QWFormBindedCollectionSection::sectionWithCollectionFactory(views, factory)));
  return page;
}

static void addViewToCollection(View view, QWCollection& collection) {
  if (isInlineDebuggerOverlay(*view)) return;
  collection.addObject(view);
  for (auto& subview : view->subviews()->copied()) addViewToCollection(as<UIView>(subview), collection);
}
Page inlineDebuggerForSubViewsOfView(View view) {
  auto views = make<QWArrayCollection>();
  addViewToCollection(view, *views);
  return pageWithViews("QWInlineDebuggerForSubViews", views, view, true);
}
Page inlineDebuggerForSuperViewsOfView(View view) {
  auto views = make<QWArrayCollection>();
  for (auto each = view; each; each = each->superview()) views->addObject(each);
  return pageWithViews("QWInlineDebuggerForSuperViews", views, view, false);
}

// ---- page of a view

static Row rowOpeningPage(const char* title, Page (*page)(View), View view) {
  return cellControllerWithTitleAction(title, [=](auto& row) {
    auto opened = page(view);
    opened->setTitle(title);
    pushFromRow(row, opened);
  });
}
static Row rowForSuperview(const Ref<UIView>& superview) {
  auto name = classNameWithAddress(superview);
  return cellControllerWithTitleSubtitleAction("Super View", name, [=](auto& row) {
    auto page = inlineDebuggerForObject(superview->isa(), superview);
    page->setTitle(name);
    pushFromRow(row, page);
  });
}

static Page pageOfView(Class& c, const Object& object) {
  auto page = inlineDebuggerForObject.callSuper<UIView>(c, object);
  auto view = as<UIView>(object);
  auto section = QWFormSection::sectionWithHeaderTitle("View Hierarchy");
  if (auto superview = view->superview()) section->addCellController(rowForSuperview(superview));
  section->addCellController(rowOpeningPage("Subviews Hierarchy", inlineDebuggerForSubViewsOfView, view));
  section->addCellController(rowOpeningPage("Superviews Hierarchy", inlineDebuggerForSuperViewsOfView, view));
  insertBeforeClassHierarchy(page, section);
  return page;
}
[[maybe_unused]] static const bool extended =
    UIView::theClass().extend({inlineDebuggerForObject.implementedBy<pageOfView>()});
