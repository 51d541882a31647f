// A search field. Below or beside it, there can be a row of scopes, from which the user chooses where to search.
#pragma once
#include "platform/UIKit/Controls/UISegmentedControl.h"
#include "platform/UIKit/Text/UITextField.h"

class UISearchBar;

class UISearchBarDelegate {
 public:
  using SearchBar = const Ref<UISearchBar>&;
  virtual void searchBarTextDidChange(SearchBar, const String&) {}
  virtual void searchBarSearchButtonClicked(SearchBar) {}  // the Return key was pressed
  virtual void searchBarTextDidEndEditing(SearchBar) {}
  virtual void searchBarSelectedScopeButtonIndexDidChange(SearchBar, int64_t) {}

 protected:
  ~UISearchBarDelegate() = default;
};

class UISearchBar : public UIView, public UITextFieldDelegate {
  OBJECT(UISearchBar, UIView)
  void init(CGRect frame) override;
  PROPERTY(Weak<UISearchBarDelegate>, delegate, setDelegate)

  // Setting these properties doesn't call the delegate.
  ACCESSORS(String, text, setText)
  ACCESSORS(String, placeholder, setPlaceholder)
  ACCESSORS(int64_t, selectedScopeButtonIndex, setSelectedScopeButtonIndex)

  ACCESSORS(Array, scopeButtonTitles, setScopeButtonTitles)
  PROPERTY(bool, showsScopeBar, setShowsScopeBar)
  READONLY(Ref<UITextField>, textField)

  bool canBecomeFirstResponder() const override { return true; }
  bool becomeFirstResponder() override { return field_->becomeFirstResponder(); }
  bool resignFirstResponder() override { return field_->resignFirstResponder(); }
  CGSize sizeThatFits(CGSize size) const override;
  void layoutSubviews() override;

  void type(const Object&);
  void chooseScope(const Object&);
  OPERATION("type:", type)
  OPERATION("chooseScope:", chooseScope)
  bool textFieldShouldReturn(TextField field) override;
  void textFieldDidEndEditing(TextField field) override;

  static constexpr CGFloat rowHeight = 44;

 protected:
  void updateAppearance() override { setNeedsLayout(); }

 private:
  Ref<UITextField> field_;
  Ref<UISegmentedControl> scopes_;
  Array scopeTitles_;
};
