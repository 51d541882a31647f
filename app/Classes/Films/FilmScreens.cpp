#include "app/Classes/Films/FilmScreens.h"

#include "app/Classes/Films/QVDFilmView.h"
#include "framework/Classes/UI/Public/Controllers/QWWebBrowserViewController.h"
#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

namespace {

// Shows a page of the web site that isn't about a film. A zuvode:// link on it goes back to the screen that opened it.
class SitePage : public QWWebBrowserViewController {
  OBJECT(SitePage, QWWebBrowserViewController)
  bool answersWebViewShouldStartLoad() const override { return true; }
  bool webViewShouldStartLoadWithRequestNavigationType(WebView, const Ref<NSURLRequest>& request,
                                                       UIWebViewNavigationType) override {
    if (isShown() && equal(request->URL()->scheme(), "zuvode")) navigationController()->popViewControllerAnimated(true);
    return true;
  }
};
IMPLEMENT(SitePage)

}  // namespace

static Ref<UIViewController> makePage(const Ref<QVDMovie>& film,
                                      const QVDGridTableViewController::FeedSourceCreationBlock& list) {
  bool isFilm = film->type() == QVDFeatureTypeFilm && film->identifier();
  if (!isFilm && film->featureContentURL()) {
    auto browser = make<SitePage>(film->featureContentURL());
    browser->setShowDocumentTitle(true);
    return browser;
  }
  return (isTablet() ? makeTabletFilmPage : makePhoneFilmPage)(film, list);
}
void openFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from,
              const QVDGridTableViewController::FeedSourceCreationBlock& list) {
  if (!from->isShown()) return;  // the second tap of two must not open another page
  if (auto navigation = from->navigationController())
    navigation->pushViewControllerAnimated(makePage(film, list), true);
}
void openFilmWhenTapped(const Ref<UIView>& filmView, const Ref<UIViewController>& from,
                        const QVDGridTableViewController::FeedSourceCreationBlock& list) {
  filmView->addGestureRecognizer(
      gestureRecognizerWithBlock<UITapGestureRecognizer>([from = Weak<UIViewController>(from), list](auto& tap) {
        auto film = as<QVDFilmView>(tap->view())->movie();
        auto screen = from.get();
        if (film && screen) openFilm(film, screen, list);
      }));
}
