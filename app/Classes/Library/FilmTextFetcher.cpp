#include "app/Classes/Library/FilmTextFetcher.h"

#include "app/Classes/Framework/ZUVOdeDelegateMessageHandler.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/NSObject+QWNSObjectInvocation.h"

IMPLEMENT(FilmTextFetcher)

void FilmTextFetcher::init(const Ref<QVDMovie>& film) {
  film_ = film;
  fetch();
}
void FilmTextFetcher::fetch() {
  auto film = film_.get();
  if (!film || !ZUVOdeDelegateMessageHandler::isOnline()) return;
  source_ = QVDWebService::describeMovieCompletionBlock(film, [this](auto result) {
    if (result != QVDWebService::Description::Received) retryLater(result);
  });
}
// The catalogue denies a request while it is busy, but also if it no longer has the film. So this gives up after a few
// denials.
void FilmTextFetcher::retryLater(QVDWebService::Description failure) {
  auto delay = retryDelay_.nextDelay();
  if (failure == QVDWebService::Description::Denied && delay == GrowingPause::longest) return;
  performBlockAfterDelay(
      this, [this] { fetch(); }, delay);
}
