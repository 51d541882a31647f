#include "platform/UIKit/WebPages/PageLists.h"

#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageLists)

// After each tap or key, this script checks whether the browser has opened a window for a list or a date, and closes it
// at once, since it would get the typed keys. Dates are typed into their field instead. The options of a list are
// reported, and again whenever the page changes them.
static constexpr char reporter[] = "reportList", script[] = R"js(
  var list = null, options = [], latestReport = '';
  var changes = new MutationObserver(() => list.isConnected ? reportOptions() : endSelection());

  function closeWindow() {
    let element = document.activeElement;
    while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement;
    if (!element?.matches('select:open, input:open')) return;
    if (getComputedStyle(element, '::picker(select)').appearance == 'base-select') return;  // the page itself shows it
    const display = element.style.display, priority = element.style.getPropertyPriority('display');
    element.style.setProperty('display', 'none', 'important');
    getComputedStyle(element).display;  // computing the style closes the window
    element.style.setProperty('display', display, priority);
    element.focus({preventScroll: true});
    if (element.localName != 'select') return;
    list = element;
    changes.observe(list.getRootNode(), {childList: true, subtree: true});
    changes.observe(list, {attributes: true, characterData: true, childList: true, subtree: true});
    reportOptions();
  }
  for (const type of ['mousedown', 'click', 'keydown', 'keypress'])
    addEventListener(type, () => setTimeout(closeWindow), true);

  function reportOptions() {
    options = [...list.options].filter(option => getComputedStyle(option).display != 'none');
    const report = JSON.stringify({
      selectedIndex: options.indexOf(list.selectedOptions[0]),
      options: options.map(option => ({
        title: option.label.trim(), group: option.closest('optgroup')?.label ?? '', isEnabled: !option.matches(':disabled')
      }))
    });
    if (report != latestReport) reportList(latestReport = report);
  }
  function endSelection() {
    if (!list) return;
    changes.disconnect();
    list = null;
    reportList(latestReport = '{}');
  }
  addEventListener('focusout', endSelection, true);
  addEventListener('pagehide', endSelection);

  function select(index) {
    const element = list, option = options[index];
    endSelection();
    if (!element || !option?.isConnected || option.selected || option.matches(':disabled')) return;
    option.selected = true;
    element.dispatchEvent(new Event('input', {bubbles: true, composed: true}));
    element.dispatchEvent(new Event('change', {bubbles: true}));
  })js";
void PageLists::windowWillOpen() { window_->addReportingScript(reporter, script); }

void PageLists::scriptDidReport(const ScriptReport& report) {
  if (report.function != reporter) return;
  auto options = as<NSArray>(report.values["options"]);
  if (!options) return closeList(ChoiceList::none);
  if (!options->count()) return;  // the page may still add options
  document_ = report.document;
  setOptions(options, as<NSNumber>(report.values["selectedIndex"])->integerValue());
  window_->findElement(document_, "list", ifAlive(this, [](auto& lists, auto& element) { lists.locateList(element); }));
}
void PageLists::locateList(const std::string& element) {
  if (element.empty()) return closeList(ChoiceList::none);
  window_->locateElement(element, ifAlive(this, [](auto& lists, CGRect frame) { lists.showPopover(frame); }));
}

// Once the list has its options, keys select one of them, even if a busy page hasn't reported the list's position yet.
void PageLists::setOptions(const Array& options, int64_t selectedIndex) {
  if (!list_) {
    list_ = make<ChoiceList>();
    list_->onChoice = ifAlive(this, [](auto& lists, int64_t index) { lists.closeList(index); });
  }
  std::vector<ChoiceList::Choice> choices;
  for (auto& each : options) {
    auto option = as<NSDictionary>(each);
    choices.push_back(
        {as<NSString>(option["title"]), as<NSString>(option["group"]), as<NSNumber>(option["isEnabled"])->boolValue()});
  }
  list_->setChoices(std::move(choices), selectedIndex);
}
void PageLists::showPopover(CGRect elementFrame) {
  if (!list_) return;  // the list was closed meanwhile
  auto owner = owner_.get();
  auto view = owner ? owner->viewOfPage() : nullptr;
  if (!view || !view->window()) return closeList(ChoiceList::none);
  if (!popover_) {
    popover_ = make<UIPopoverController>(list_);
    popover_->setDelegate(this);
  }
  list_->view()->setTintColor(view->tintColor());
  popover_->presentPopoverFromRectInViewPermittedArrowDirectionsAnimated(
      elementFrame, view, UIPopoverArrowDirectionUp | UIPopoverArrowDirectionDown, true);
}
bool PageLists::handleKey(const KeyInput& key) {
  if (!list_) return false;
  list_->handleKey(key);
  return true;
}
// Closes the list, and selects an option of the page's element unless `selectedIndex` is `ChoiceList::none`.
void PageLists::closeList(int64_t selectedIndex) {
  if (!std::exchange(list_, nullptr)) return;
  if (auto popover = std::exchange(popover_, nullptr)) popover->dismissPopoverAnimated(true);
  if (selectedIndex != ChoiceList::none)
    return window_->runScriptAsTapIn(document_, "select(" + std::to_string(selectedIndex) + ")");
  window_->evaluateIn(
      document_, "endSelection()", [](auto&) {}, BrowserWindow::IfPageIsBusy::Wait);
}
