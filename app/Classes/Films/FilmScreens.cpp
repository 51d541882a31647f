#include "app/Classes/Films/FilmScreens.h"

#include "app/Classes/Films/QVDFilmView.h"
#include "framework/Classes/UI/Public/Controllers/QWWebBrowserViewController.h"
#include "framework/Classes/UI/Public/Gestures/UIGestureRecognizer+BlockBasedInterface.h"
#include "platform/UIKit/Controllers/UINavigationController.h"
#include "platform/UIKit/Device/UIDevice.h"
#include "platform/UIKit/Gestures/UITapGestureRecognizer.h"

namespace {

// What the site has to tell beside its films. Its links back to the application lead to where it was opened.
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

static Ref<UIViewController> pageOf(const Ref<QVDMovie>& film,
                                    const QVDGridTableViewController::FeedSourceCreationBlock& list) {
  bool isFilm = film->type() == QVDFeatureTypeFilm && film->identifier();
  if (!isFilm && film->featureContentURL()) {
    auto browser = make<SitePage>(film->featureContentURL());
    browser->setShowDocumentTitle(true);
    return browser;
  }
  return (isTablet() ? tabletPageOfFilm : phonePageOfFilm)(film, list);
}
void openFilm(const Ref<QVDMovie>& film, const Ref<UIViewController>& from,
              const QVDGridTableViewController::FeedSourceCreationBlock& list) {
  if (!from->isShown()) return;  // somebody tapped twice
  if (auto navigation = from->navigationController()) navigation->pushViewControllerAnimated(pageOf(film, list), true);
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
