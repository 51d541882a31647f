#include "app/Classes/Classes-iPad/QVDSearchViewController.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Films/QVDSearchBar.h"
#include "app/Classes/Library/QVDWebService.h"

IMPLEMENT(QVDSearchViewController)

Ref<UIView> QVDSearchViewController::newHeader() {
  constexpr CGRect frame{{24, 2}, {440, UISearchBar::rowHeight}};  // aligns the field with the films
  auto field = make<QVDSearchBar>([this](auto& words) { search(words); });
  field->setFrame(frame);
  auto header = make<UIView>(CGRect());
  header->addSubview(field);
  return header;
}
// If the language of the films changes, the same words are searched again. An empty text clears the results without a
// request.
void QVDSearchViewController::search(const String& words) {
  setFeedSourceCreationBlock(nullptr);
  if (!words->length()) return setDataSource(nullptr);
  setFeedSourceCreationBlock(
      [words] { return QVDWebService::sourceForSearchQueryLanguage(words, CatalogueSite::moviesLanguage()); });
  recreateDataSource();
}
