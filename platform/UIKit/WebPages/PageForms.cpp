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

// This script cancels a form if the same frame or window still waits for the response to another form. It runs in the
// page because the next tap or key may already be on its way there when a form is sent. A server that hasn't responded
// after a minute doesn't block the form any longer.
//
// The browser sends "formdata" after "submit", unless the page has cancelled "submit". A page may also cause "formdata"
// itself, to send the data with a script. "submit" hasn't ended then, or was cancelled.
static constexpr char reporter[] = "reportForm", script[] = R"js(
  const sentForms = [];  // those that wait for their response; all others are deleted
  {
    let submission = null;
    const startSubmission = event => {
      const form = event.composedPath()[0];
      const attribute = name => event.submitter?.getAttribute('form' + name) ?? form.getAttribute(name) ?? '';
      if (attribute('method').toLowerCase() != 'post') return;
      const target = attribute('target') || '_self', time = event.timeStamp, timeout = 60000;
      if (sentForms.some(sent => sent.target == target && time < sent.time + timeout)) {
        event.preventDefault();
        event.stopImmediatePropagation();
      } else {
        submission = {event, form, target, time};
        setTimeout(() => submission = null);
      }
    };
    const reportSubmission = event => {
      if (submission?.form != event.composedPath()[0]) return;
      const {event: {eventPhase, defaultPrevented}, target, time} = submission;
      if (eventPhase != Event.NONE || defaultPrevented) return;
      submission = null;
      reportForm(JSON.stringify({index: sentForms.push({target, time}) - 1}));
    };
    // The window doesn't receive the events of forms within components.
    const addComponentListeners = event => {
      for (const node of event.composedPath()) if (node instanceof ShadowRoot) addListeners(node);
    };
    const addListeners = node => {
      for (const type of ['submit', 'scriptsubmit']) node.addEventListener(type, startSubmission, true);
      node.addEventListener('formdata', reportSubmission, true);
      for (const type of ['click', 'keydown']) node.addEventListener(type, addComponentListeners, true);
    };
    addListeners(window);
    // A script that rewrites the document with document.open() removes all listeners.
    new MutationObserver(() => addListeners(window)).observe(document, {childList: true});
  })js";

void PageForms::windowWillOpen() {
  window_->addScript(submitReplacement);
  window_->addReportingScript(reporter, script);
}
void PageForms::scriptDidReport(const ScriptReport& report) {
  if (report.function != reporter) return;
  constexpr double timeout = 1;
  sentForms_.push_back({report.document, as<NSNumber>(report.values["index"])->integerValue()});
  cancelPreviousPerformRequestsWithTargetSelectorObject(this, "releaseFormsWithoutRequest", nullptr);
  performSelectorWithObjectAfterDelayInModes(this, "releaseFormsWithoutRequest", nullptr, timeout,
                                             arrayOf(NSRunLoopCommonModes));
}
void PageForms::requestWillBeSent(const SentRequest& request) {
  if (!request.isDocument || !request.isPost || request.isRedirect) return;
  for (auto& form : sentForms_)
    if (form.request.empty()) return void(form.request = request.id);
}
// A form has no request in this window if the browser has refused it, or if its response opens in a new window, which
// has covered this page by now.
void PageForms::releaseFormsWithoutRequest() {
  window_->waitForPage(ifAlive(this, [](auto& forms) { forms.releaseForms(""); }));
}
void PageForms::releaseForms(const std::string& request) {
  std::erase_if(sentForms_, [&](auto& form) {
    if (form.request != request) return false;
    window_->evaluateIn(
        form.document, "delete sentForms[" + std::to_string(form.index) + "]", [](auto&) {},
        BrowserWindow::IfPageIsBusy::Wait);
    return true;
  });
}
