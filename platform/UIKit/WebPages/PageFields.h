// Where somebody types in a web page: the field that has the focus, if it takes texts.
#pragma once
#include "platform/UIKit/Text/UITextInputTraits.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageFields : public WebPagePart {
  OBJECT(PageFields, WebPagePart)
  struct Field {
    int64_t number;  // one for each time that somebody begins to type
    KeyboardTraits traits;
    CGRect place;  // on the page's screen. Nowhere until the page has told it
  };
  const std::optional<Field>& current() const { return current_; }
  int64_t currentNumber() const { return current_ ? current_->number : 0; }

  // Some pages take what is pasted in their own way, and spread a code over six fields, say. Tells whether this one
  // leaves it to the browser.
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
  Object element_, document_;  // of the current field, as the browser names them
};
