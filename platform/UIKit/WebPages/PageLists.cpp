#include "platform/UIKit/WebPages/PageLists.h"

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageLists)

// After each tap or key, this script checks whether the browser has opened a window for a list or a date, and closes it
// at once, since it would get the typed keys. Dates are typed into their field instead. The options of a list are
// reported, and again whenever the page changes them.
static constexpr char reporter[] = "reportList", watcher[] = R"js(
  var list = null, options = [], latest = '';
  var changes = new MutationObserver(() => list.isConnected ? offer() : leave());

  function lookForWindow() {
    let at = document.activeElement;
    while (at?.shadowRoot?.activeElement) at = at.shadowRoot.activeElement;
    if (!at?.matches('select:open, input:open')) return;
    if (getComputedStyle(at, '::picker(select)').appearance == 'base-select') return;  // it opens in the page
    const display = at.style.display, priority = at.style.getPropertyPriority('display');
    at.style.setProperty('display', 'none', 'important');
    getComputedStyle(at).display;  // now it has closed
    at.style.setProperty('display', display, priority);
    at.focus({preventScroll: true});
    if (at.localName != 'select') return;
    list = at;
    changes.observe(list.getRootNode(), {childList: true, subtree: true});
    changes.observe(list, {attributes: true, characterData: true, childList: true, subtree: true});
    offer();
  }
  for (const event of ['mousedown', 'click', 'keydown', 'keypress'])
    addEventListener(event, () => setTimeout(lookForWindow), true);

  function offer() {
    options = [...list.options].filter(option => getComputedStyle(option).display != 'none');
    const offered = JSON.stringify({
      current: options.indexOf(list.selectedOptions[0]),
      choices: options.map(option => ({
        title: option.label.trim(), group: option.closest('optgroup')?.label ?? '', isEnabled: !option.matches(':disabled')
      }))
    });
    if (offered != latest) reportList(latest = offered);
  }
  function leave() {
    if (!list) return;
    changes.disconnect();
    list = null;
    reportList(latest = '{}');
  }
  addEventListener('focusout', leave, true);
  addEventListener('pagehide', leave);

  function choose(number) {
    const from = list, option = options[number];
    leave();
    if (!from || !option?.isConnected || option.selected || option.matches(':disabled')) return;
    option.selected = true;
    from.dispatchEvent(new Event('input', {bubbles: true, composed: true}));
    from.dispatchEvent(new Event('change', {bubbles: true}));
  })js";
void PageLists::windowOpens() { watchPages(reporter, watcher); }

// ---- the popover

void PageLists::hears(const std::string& event, const Dictionary& values) {
  auto told = reportIn(event, values, reporter);
  if (!told) return;
  auto choices = as<NSArray>(told["choices"]);
  if (!choices) return choose(ChoiceList::none);
  if (!choices->count()) return;  // the page may still add options
  document_ = values["executionContextId"];
  offer(choices, as<NSNumber>(told["current"])->integerValue());
  window_->ask("Runtime.evaluate", dictionaryOf({{"expression", "list"}, {"contextId", document_}}),
               toldTo(this, [](auto& lists, auto& found) {
                 auto list = found ? as<NSDictionary>(found["result"]) : nullptr;
                 if (!list || !list["objectId"]) return lists.choose(ChoiceList::none);
                 lists.locate(list["objectId"], [&lists](CGRect place) { lists.show(place); });
               }));
}

// From now on keys select an option, even if a busy page hasn't reported the list's position yet.
void PageLists::offer(const Array& told, int64_t current) {
  if (!list_) {
    list_ = make<ChoiceList>();
    list_->onChoice = [weak = Weak<PageLists>(this)](int64_t index) {
      if (auto lists = weak.get()) lists->choose(index);
    };
  }
  std::vector<ChoiceList::Choice> choices;
  for (auto& each : told) {
    auto choice = as<NSDictionary>(each);
    choices.push_back(
        {as<NSString>(choice["title"]), as<NSString>(choice["group"]), as<NSNumber>(choice["isEnabled"])->boolValue()});
  }
  list_->setChoices(std::move(choices), current);
}
void PageLists::show(CGRect place) {
  if (!list_) return;  // the list was closed meanwhile
  auto owner = owner_.get();
  auto view = owner ? owner->viewOfPage() : nullptr;
  if (!view || !view->window()) return choose(ChoiceList::none);
  if (!popover_) {
    popover_ = make<UIPopoverController>(list_);
    popover_->setDelegate(this);
  }
  list_->view()->setTintColor(view->tintColor());
  popover_->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(
      place, view, UIPopoverArrowDirectionUp | UIPopoverArrowDirectionDown, true);
}
bool PageLists::press(const KeyInput& key) {
  if (!list_) return false;
  list_->handleKey(key);
  return true;
}
void PageLists::choose(int64_t index) {
  if (!std::exchange(list_, nullptr)) return;
  if (auto popover = std::exchange(popover_, nullptr)) popover->dismissPopoverAnimated(true);
  window_->send("Runtime.evaluate", dictionaryOf({{"expression", "choose(" + std::to_string(index) + ")"},
                                                  {"contextId", document_},
                                                  {"userGesture", box(true)}}));
}
