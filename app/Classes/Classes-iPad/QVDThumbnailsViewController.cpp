#include "app/Classes/Classes-iPad/QVDThumbnailsViewController.h"

#include "app/Classes/Classes-iPad/QVDThumbnailView.h"
#include "app/Classes/Films/FilmScreens.h"
#include "app/Classes/Films/QVDFilmView.h"
#include "app/Classes/Framework/QVDGridPageViewController.h"
#include "framework/Classes/Bindings/Public/NSObject+QWBindingContext.h"
#include "framework/Classes/Bindings/Public/UIControl+QWBindings.h"
#include "framework/Classes/Foundation/Public/Helpers/Looks/UIView+QWName.h"
#include "framework/Classes/Foundation/Public/Localization/QWLocalizedString.h"
#include "framework/Classes/Layout/UIView+QWLayout.h"
#include "platform/UIKit/Bars/UINavigationItem.h"
#include "platform/UIKit/Views/UILabel.h"

IMPLEMENT(QVDThumbnailsViewController)

using Thumbnails = QVDThumbnailsViewController;

void Thumbnails::init(const String& title, const FeedSourceCreationBlock& films) {
  super::init();
  setTitle(title);
  setFeedSourceCreationBlock(films);
}

static CGSize gridFor(CGSize size) { return size.width < size.height ? CGSize{3, 4} : CGSize{4, 3}; }

void Thumbnails::setupGrid() {
  setGridSize(gridFor(UIScreen::mainScreen()->bounds().size));
  if (!emptyContentMessage()) setEmptyContentMessage(QWLocalizedStringWithString("No films"));
}
void Thumbnails::viewDidLoad() {
  auto background = make<UIView>(view()->bounds());
  super::viewDidLoad();
  setBackgroundView(background);
  header_ = newHeader();
  if (header_) view()->addSubview(header_);
  updatePlaceholderView();
}
void Thumbnails::setupSlider() {
  slider_ = make<QVDGridSliderViewController>(this);
  navigationItem()->setTitleView(slider_->view());
}

Ref<UIView> Thumbnails::newHeader() {
  auto header = inflatePartFromStyleWithId("ListHeader");
  requiredViewWithName<UILabel>(header, "heading")->setText(title());
  return header;
}
void Thumbnails::viewDidLayoutSubviews() {
  constexpr CGFloat headerHeight = 56;
  auto size = view()->bounds().size;
  auto top = header_ ? headerHeight : 0;
  if (header_) header_->setFrame({{0, 0}, {size.width, top}});
  CGRect rest{{0, top}, {size.width, size.height - top}};
  for (auto& below : {tableViewContainer(), backgroundView()}) below->setFrame(rest);
  changeGridSize(gridFor(size));
  super::viewDidLayoutSubviews();
}

// ---- films

Ref<QVDViewTemplate> Thumbnails::newThumbnailTemplate(const char* style, const Class& kind, const Fill& fill) {
  auto made = make<QVDViewTemplate>();
  made->setViewCreationBlock(
      [style, &kind] { return make<QVDThumbnailView>(inflatePartFromStyleWithId(style, kind)); });
  made->setViewSetupBlock([this, fill](auto& view, auto& record, auto& owner) {
    auto thumbnail = as<QVDThumbnailView>(view);
    fill(thumbnail->item(), record);
    QWBindingsContext context(owner->ownContext());
    bindEventWithBlock(thumbnail, UIControlEventTouchUpInside, [this, record] { openRecord(record); });
  });
  return made;
}
Ref<QVDViewTemplate> Thumbnails::viewTemplateFor(const Object&) {
  if (!film_)
    film_ = newThumbnailTemplate("Film", QVDFilmView::theClass(), [](auto& item, auto& record) {
      as<QVDFilmView>(item)->setMovie(as<QVDMovie>(record));
    });
  return film_;
}
void Thumbnails::openRecord(const Object& record) {
  openFilm(as<QVDMovie>(record), this, [source = dataSource()] { return source; });
}
