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

// This script cancels a form if the same frame or window still waits for the response to the same data. Other data
// replaces the first request, as in all browsers: the viewer may have corrected a search, and banks send several forms
// to a frame, one after the other. The script runs in the page because the next tap or key may already be on its way
// there when a form is sent. A server that hasn't responded after a minute doesn't block the form any longer.
//
// A page may submit several forms in one task, for example if a submit button's handler also calls form.submit(). Of
// those to the same frame, the browser sends only the last, so none of them is cancelled.
//
// The browser sends "formdata" after "submit", unless the page has cancelled "submit". A page may also cause "formdata"
// itself, to send the data with a script. "submit" hasn't ended then, or was cancelled.
static constexpr char reporter[] = "reportForm", script[] = R"js(
  // Each element lists the forms that one task has submitted to the same frame. It is deleted once the frame responds.
  const sentForms = [];
  {
    const submissions = [];  // those that have begun in the current task, with `data` once the form is submitted
    let isComparing = false;
    const valueOf = value => value instanceof File ? [value.name, value.size] : value;
    // An image button adds the position of the tap as "x" and "y", which differs each time.
    const textOf = data => JSON.stringify(
        [...data].filter(([name]) => !/(^|\.)[xy]$/.test(name)).map(([name, value]) => [name, valueOf(value)]));
    const dataOf = (form, submitter) => {
      isComparing = true;
      try {
        return textOf(new FormData(form, submitter?.form == form ? submitter : null));
      } finally {
        isComparing = false;
      }
    };
    const findSubmittedNow = target => submissions.find(other => other.data && other.target == target);
    // The handler of the last form may have changed the data of the others, for example by adding a token. The next tap
    // then begins with the changed data.
    const endTask = () => {
      const dataNow = ({form, event}) => dataOf(form, event.submitter);
      for (const submission of submissions.splice(0)) {
        const last = submission.forms?.at(-1);
        if (last && last != submission && dataNow(last) == last.data) submission.laterData = dataNow(submission);
      }
    };
    const startSubmission = event => {
      if (event.type == 'submit' && !event.isTrusted) return;  // the page only calls its own handlers
      const form = event.composedPath()[0];
      const attribute = name => event.submitter?.getAttribute('form' + name) ?? form.getAttribute(name) ?? '';
      const defaultTarget = document.querySelector('base[target]')?.target;
      const action = attribute('action'), target = attribute('target') || defaultTarget || '_self';
      const time = event.timeStamp;
      if (attribute('method').toLowerCase() != 'post' || /^\s*javascript:/i.test(action)) return;
      const timeout = 60000;
      const isRepeated = !findSubmittedNow(target) && sentForms.flat().some(
          sent => sent.action == action && sent.target == target && time < sent.time + timeout &&
              !sent.frame?.closed && [sent.data, sent.laterData].includes(dataOf(form, event.submitter)));
      if (isRepeated) {
        event.preventDefault();
        event.stopImmediatePropagation();
      } else {
        submissions.push({event, form, action, target, time});
        setTimeout(endTask);
      }
    };
    const reportSubmission = event => {
      if (isComparing) return event.stopImmediatePropagation();
      const submission = submissions.findLast(
          ({event: {eventPhase, defaultPrevented}, form, data}) =>
              form == event.composedPath()[0] && eventPhase == Event.NONE && !defaultPrevented && !data);
      if (!submission) return;
      const {target} = submission, replaced = findSubmittedNow(target), forms = replaced?.forms ?? [];
      forms.push(Object.assign(submission, {frame: window[target], data: textOf(event.formData), forms}));
      if (!replaced) reportForm(JSON.stringify({index: sentForms.push(forms) - 1}));
    };
    // When a frame has loaded or sends a message, the page may send it the next form at once.
    const releaseFrame = frame => sentForms.forEach(([sent], index) => {
      if (frame && sent.frame == frame) delete sentForms[index];
    });
    // The window doesn't receive the events of forms within components.
    const addComponentListeners = event => {
      for (const node of event.composedPath()) if (node instanceof ShadowRoot) addListeners(node);
    };
    const addListeners = node => {
      for (const type of ['submit', 'scriptsubmit']) node.addEventListener(type, startSubmission, true);
      node.addEventListener('formdata', reportSubmission, true);
      for (const type of ['click', 'keydown']) node.addEventListener(type, addComponentListeners, true);
    };
    const addWindowListeners = () => {
      addListeners(window);
      document.addEventListener('load', handleLoad, true);  // the window doesn't receive this event of its frames
      addEventListener('message', handleMessage, true);
    };
    const handleLoad = event => releaseFrame(event.target.contentWindow);
    const handleMessage = event => releaseFrame(event.source);
    addWindowListeners();
    // A script that rewrites the document with document.open() removes all listeners.
    new MutationObserver(addWindowListeners).observe(document, {childList: true});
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
