#include "app/Classes/Classes-iPad/QVDSearchViewController.h"

#include "app/Classes/Catalogue/CatalogueSite.h"
#include "app/Classes/Films/QVDSearchBar.h"
#include "app/Classes/Library/QVDWebService.h"

IMPLEMENT(QVDSearchViewController)

Ref<UIView> QVDSearchViewController::newHeader() {
  constexpr CGRect place{{24, 2}, {440, UISearchBar::rowHeight}};  // the field begins where the films do
  auto field = make<QVDSearchBar>([this](auto& words) { search(words); });
  field->setFrame(place);
  auto header = make<UIView>(CGRect());
  header->addSubview(field);
  return header;
}
// In another language the same words are searched anew. Without any, nobody is asked.
void QVDSearchViewController::search(const String& words) {
  setFeedSourceCreationBlock(nullptr);
  if (!words->length()) return setDataSource(nullptr);
  setFeedSourceCreationBlock(
      [words] { return QVDWebService::sourceForSearchQueryLanguage(words, CatalogueSite::moviesLanguage()); });
  recreateDataSource();
}
