// Shows one web page, feels the fingers on it and takes what is typed. Where the page leads is another one's business.
#pragma once
#include "platform/UIKit/Gestures/UITouch.h"
#include "platform/UIKit/Text/TypedText.h"
#include "platform/UIKit/Views/UIView.h"
#include "platform/UIKit/WebPages/WebPage.h"

class PageView : public UIView, public TypedText, public WebPageOwner {
  OBJECT(PageView, UIView)
  void init(CGRect frame) override;
  const Ref<WebPage>& page() const { return page_; }

  PROPERTY(bool, scalesPageToFit, setScalesPageToFit)  // pages that don't know small screens are shown smaller

  // While another page lies in front of it, it goes on with what it does, but rests its pictures, and the field that is
  // typed in waits.
  void setCovered(bool isCovered);
  Ref<NSError> failure;  // with which its latest load ended meanwhile

  // What is typed goes to the page.
  bool canBecomeFirstResponder() const override { return true; }
  void didBecomeFirstResponder() override { pageIsTypedIn(); }
  void didResignFirstResponder() override;
  bool hasText() const override { return true; }
  void insertText(const String& text) override;
  void deleteBackward() override;
  void pressKey(const KeyInput& key) override;

  // That of the page's field, whose caret nobody knows: the field itself stands for it.
  bool acceptsText() const override { return page_->fields()->current() && !page_->questions()->areOpen(); }
  int64_t fieldNumber() const override { return page_->input()->fieldNumber(); }
  const KeyboardTraits& traits() const override;
  CGRect frameOnScreen() const override;
  CGRect caretOnScreen() const override { return frameOnScreen(); }
  void setComposedText(const String& text, NSRange selection) override { page_->input()->compose(text, selection); }
  bool isComposing() const override { return page_->input()->isComposing(); }
  void commitComposed() override { page_->input()->keepComposed(); }

  void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  bool scrollByWheel(CGPoint way) override;

  void layoutSubviews() override;
  void didMoveToWindow() override;

 protected:
  void dealloc() override;
  void updateAppearance() override;

 private:
  void pageShows(const CGImageRef& picture) override;
  void pageIsTypedIn() override;
  Ref<UIView> viewOfPage() override { return this; }
  void fitPage();
  void tellPage(const char* kind, const Ref<UIEvent>& event);
  int64_t numberOf(const Ref<UITouch>& touch);

  Ref<WebPage> page_;
  bool isCovered_ = false;
  std::vector<Weak<UITouch>> fingers_;  // by the numbers that the page knows
};
