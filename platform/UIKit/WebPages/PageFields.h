// Tracks the text field that has the focus in a web page.
#pragma once
#include "platform/UIKit/Text/UITextInputTraits.h"
#include "platform/UIKit/WebPages/WebPagePart.h"

class PageFields : public WebPagePart {
  OBJECT(PageFields, WebPagePart)
  struct Field {
    int64_t number;  // a new one each time that a field gets the focus or changes its type
    KeyboardTraits traits;
    CGRect frame;  // in the visible part of the page; empty until the page has reported it
  };
  const std::optional<Field>& current() const { return current_; }
  int64_t currentNumber() const { return current_ ? current_->number : 0; }

  // Passes a pasted text to the page's own handlers. For example, some pages spread a code over six fields.
  // `mustInsert` is true if no handler has used the text, so that it must be inserted into the field.
  void paste(const String& text, std::function<void(bool mustInsert)> completion);

  void windowWillOpen() override;
  void pageDidChange() override { clearCurrentField(); }
  void pageDidEnd(const Ref<NSError>&) override { clearCurrentField(); }
  void imageDidArrive(const PageImage&) override { updateFieldFrame(); }  // the field may have moved
  void scriptDidReport(const ScriptReport& report) override;

 private:
  void setCurrentField(const Dictionary& field);
  void updateFieldFrame();
  void clearCurrentField();

  std::optional<Field> current_;
  int64_t fieldCount_ = 0;
  std::string element_;   // the browser's ID of the current field, or empty
  int64_t document_ = 0;  // the browser's ID of the document with the latest field
};
