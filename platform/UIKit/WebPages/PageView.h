// Shows one web page, and passes touches and typed text to it. Subclasses decide which addresses the page may load.
#pragma once
#include "platform/UIKit/Gestures/UITouch.h"
#include "platform/UIKit/Text/TypedText.h"
#include "platform/UIKit/Views/UIView.h"
#include "platform/UIKit/WebPages/WebPage.h"

class PageView : public UIView, public TypedText, public WebPageOwner {
  OBJECT(PageView, UIView)
  void init(CGRect frame) override;
  const Ref<WebPage>& page() const { return page_; }

  PROPERTY(bool, scalesPageToFit, setScalesPageToFit)  // pages that aren't made for small screens are scaled down

  // While another page covers this one, its scripts continue, but it isn't drawn and its field doesn't show the
  // keyboard.
  void setCovered(bool isCovered);
  Ref<NSError> errorWhileCovered;  // of the latest load that has ended while the page was covered

  // Typed text is passed to the page.
  bool canBecomeFirstResponder() const override { return true; }
  void didBecomeFirstResponder() override { pageFieldDidChange(); }
  void didResignFirstResponder() override;
  bool hasText() const override { return true; }
  void insertText(const String& text) override;
  void deleteBackward() override;
  void pressKey(const KeyInput& key) override;

  // These functions describe the page's current field. The position of its caret isn't known, so the field's frame is
  // used instead.
  bool acceptsText() const override { return page_->fields()->current() && !page_->dialogs()->isOpen(); }
  int64_t fieldNumber() const override { return page_->input()->fieldNumber(); }
  const KeyboardTraits& traits() const override;
  CGRect frameOnScreen() const override;
  CGRect caretOnScreen() const override { return frameOnScreen(); }
  void setComposedText(const String& text, NSRange selection) override {
    page_->input()->setComposedText(text, selection);
  }
  bool isComposing() const override { return page_->input()->isComposing(); }
  void commitComposedText() override { page_->input()->commitComposedText(); }

  void touchesBeganWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesMovedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesEndedWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  void touchesCancelledWithEvent(const Ref<NSSet>& touches, const Ref<UIEvent>& event) override;
  bool gestureRecognizerShouldBegin(const Ref<UIGestureRecognizer>& recognizer) override;
  bool scrollByWheel(CGPoint distance) override;

  void layoutSubviews() override;
  void didMoveToWindow() override;

 protected:
  void dealloc() override;
  void updateAppearance() override;

 private:
  void showPageImage(const CGImageRef& image) override;
  void pageFieldDidChange() override;
  Ref<UIView> viewOfPage() override { return this; }
  void updatePageAppearance();
  void sendTouches(PageInput::TouchPhase phase, const Ref<UIEvent>& event);
  int64_t fingerNumberOf(const Ref<UITouch>& touch);

  Ref<WebPage> page_;
  bool isCovered_ = false;
  std::vector<Weak<UITouch>> fingers_;  // the index is the ID that the page gets
};
