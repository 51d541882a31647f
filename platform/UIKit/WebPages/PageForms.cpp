#include "platform/UIKit/WebPages/PageForms.h"

#include "platform/Foundation/RunLoops/NSObject+Performing.h"
#include "platform/Foundation/RunLoops/NSRunLoop.h"
#include "platform/Runtime/Values/Values.h"

IMPLEMENT(PageForms)

// The browser sends no "submit" event when a page's script submits a form, so this script sends an event of its own. A
// page may have variables or fields with the names of these functions.
static constexpr char submitReplacement[] = R"js({
  const {Event, EventTarget: {prototype: {dispatchEvent}}, Reflect: {apply}} = window;
  HTMLFormElement.prototype.submit = new Proxy(HTMLFormElement.prototype.submit, {
    apply(submit, form, values) {
      if (apply(dispatchEvent, form, [new Event('scriptsubmit', {cancelable: true})])) apply(submit, form, values);
    }
  });
})js";

// After a tap on a button has sent a form, this script stops further taps on it, so that the page's handlers don't run
// again either. The Return key in a text field counts as a tap, too. The script runs in the page because the next tap
// may already be on its way there when a form is sent.
static constexpr char reporter[] = "reportForm", script[] = R"js(
  let tap = null;  // the viewer's last one, unless a field has changed since
  function releaseButton() {
    // The page may handle taps later that happened before the response.
    for (const sent of tap?.forms ?? []) sent.end = Math.min(sent.end, performance.now());
  }
  {
    const stop = event => {
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    const isSent = ({event}) => !event.eventPhase && !event.defaultPrevented;
    const handleTap = event => {
      const path = event.composedPath(), [element] = path;
      const isOtherKey = event.key && !(event.key == 'Enter' && element.matches(':read-write'));
      // Elements with listeners can't be recognized, so everything that isn't a button counts as the same one.
      const button = path.find(node => node.matches?.('a, button, select, input:read-only, [onclick], [role=button]'));
      const hasSent = tap?.forms.some(isSent);
      // If Return was pressed in a field, the page's script may click the button to send the form.
      if (!event.isTrusted && tap && !tap.buttons[0]) tap.clickedButtons.add(button);
      if (!event.isTrusted || isOtherKey) return;
      for (const node of path) if (node instanceof ShadowRoot) listenForForms(node);  // the window doesn't receive them
      const form = button?.form ?? path.find(node => node instanceof HTMLFormElement);
      const isSame = tap?.buttons.some(other => other == button || isReplacedBy(other, button));
      const isWaiting = tap?.forms.some(sent => isSent(sent) && event.timeStamp < sent.end);
      if (isWaiting && isSame) return stop(event);
      if (isWaiting && !button) return;  // the viewer may have missed the button
      if (event.key && form && form == tap?.form && !hasSent) return;  // the browser may click the form's button next
      const count = (isSame && !hasSent ? tap.count : 0) + (event.type == 'click');
      const newTap = tap = {buttons: [button], clickedButtons: new Set, form, count, forms: [], isHandled: false};
      setTimeout(() => newTap.isHandled = true, 100);  // links with scripts send their form a moment later
    };
    const isReplacedBy = (button, other) => button?.isConnected == false && button.isEqualNode(other);
    const handleForm = event => {
      if (event.type == 'submit' && !event.isTrusted) return;  // the page only calls its own handlers
      const [form] = event.composedPath();
      const method = event.submitter?.getAttribute('formmethod') ?? form.getAttribute('method');
      if (method?.toLowerCase() != 'post' || /^\s*javascript:/i.test(form.getAttribute('action'))) return;
      // The page may send the form much later, for example once it has encrypted the card. By then, forms for other
      // frames have nothing to do with the tap, unless the button belongs to them.
      const replacesPage = /^(_self|_parent|_top)?$/i.test(form.getAttribute('target') ?? '');
      if (!tap || (tap.isHandled && tap.form != form && !replacesPage)) return;
      if (tap.count > 1 && tap.forms.some(sent => sent.form == form && isSent(sent))) {
        --tap.count;  // the button was tapped again before the form was sent
        return stop(event);
      }
      const timeout = 60000;  // in case the server never responds
      tap.forms.push({event, form, end: event.timeStamp + timeout});
      tap.buttons.push(...tap.clickedButtons);
      reportForm('{}');
    };
    const listenForForms = node => {
      for (const type of ['submit', 'scriptsubmit']) node.addEventListener(type, handleForm, true);
    };
    const handleChange = event => {
      if (event.isTrusted) tap = null;
    };
    const addListeners = () => {
      for (const type of ['click', 'keydown', 'keyup']) addEventListener(type, handleTap, true);
      addEventListener('input', handleChange, true);
      listenForForms(window);
    };
    addListeners();
    // A script that rewrites the document with document.open() removes all listeners.
    new MutationObserver(addListeners).observe(document, {childList: true});
  })js";

void PageForms::windowWillOpen() {
  window_->addScript(submitReplacement);
  window_->addReportingScript(reporter, script);
}
void PageForms::scriptDidReport(const ScriptReport& report) {
  if (report.function != reporter) return;
  documents_.insert(report.document);
  mayRequestFollow_ = true;
  cancelPreviousPerformRequestsWithTarget(this);
  releaseButtonsAfter(1);  // in case no request follows, for example because the response opens in a new window
}
void PageForms::requestWillBeSent(const SentRequest& request) {
  if (request.isDocument && request.isPost && mayRequestFollow_) requests_.insert(request.id);
}
void PageForms::requestDidEnd(const std::string& id) {
  if (requests_.erase(id)) releaseButtonsAfter(0.1);  // the same tap may have sent another form
}
// The delay begins once the page has handled the latest tap, since the browser sends its forms only then.
void PageForms::releaseButtonsAfter(double delay) {
  window_->waitForPage(ifAlive(this, [delay](auto& forms) {
    performSelectorWithObjectAfterDelayInModes(&forms, "releaseButtons", nullptr, delay, arrayOf(NSRunLoopCommonModes));
  }));
}
void PageForms::releaseButtons() {
  mayRequestFollow_ = false;
  if (!requests_.empty()) return;
  for (auto document : std::exchange(documents_, {}))
    window_->evaluateIn(
        document, "releaseButton()", [](auto&) {}, BrowserWindow::IfPageIsBusy::Wait);
}
