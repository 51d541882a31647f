// Tracks the text field that has the focus in a web page.
#pragma once
#include "platform/UIKit/Text/UITextInputTraits.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageFields : public WebPagePart {
  OBJECT(PageFields, WebPagePart)
  struct Field {
    int64_t number;  // a new one each time that a field gets the focus
    KeyboardTraits traits;
    CGRect place;  // on the page's visible area; empty until the page has reported it
  };
  const std::optional<Field>& current() const { return current_; }
  int64_t currentNumber() const { return current_ ? current_->number : 0; }

  // Some pages handle pasted text themselves, for example to spread a code over six fields. `isLeft` is true if the
  // page leaves the text to the browser.
  void paste(const String& text, std::function<void(bool isLeft)> then);

  void windowOpens() override;
  void pageArrives() override { clearCurrentField(); }
  void pageGoes(const Ref<NSError>&) override { clearCurrentField(); }
  void hears(const std::string& event, const Dictionary& values) override;

 private:
  void setCurrentField(const Dictionary& field, const Object& document);
  void askDocument(const std::string& script, Browser::Answer answer);
  void updateFieldPlace();
  void clearCurrentField();

  std::optional<Field> current_;
  int64_t count_ = 0;
  Object element_, document_;  // the browser's IDs of the current field and its document
};
