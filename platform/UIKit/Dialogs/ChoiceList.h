// The list in the popover of a web page's selection field. The user chooses a row by touch or with the keyboard, as in
// a desktop's drop-down list.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Lists/UITableView.h"

class ChoiceList : public UIViewController, public UITableViewDataSource, public UITableViewDelegate {
  OBJECT(ChoiceList, UIViewController)
  struct Choice {
    String title;
    String group;  // heading above consecutive choices that have the same group
    bool isEnabled = true;
  };
  static constexpr int64_t none = -1;
  void setChoices(std::vector<Choice> choices, int64_t current);  // can also be called while the list is shown

  // Called with the index of the chosen row, or with `none` if the user cancelled.
  std::function<void(int64_t index)> onChoice;
  void handleKey(const KeyInput& key);

  void loadView() override;
  void viewDidLayoutSubviews() override;
  int64_t numberOfSectionsInTableView(TableView) override { return int64_t(groups_.size()); }
  int64_t tableViewNumberOfRowsInSection(TableView, int64_t section) override { return groups_[size_t(section)].count; }
  Ref<UITableViewCell> tableViewCellForRowAtIndexPath(TableView, const IndexPath& path) override;
  CGFloat tableViewHeightForHeaderInSection(TableView, int64_t section) override;
  Ref<UIView> tableViewViewForHeaderInSection(TableView, int64_t section) override;
  IndexPath tableViewWillSelectRowAtIndexPath(TableView, const IndexPath& path) override;
  void tableViewDidSelectRowAtIndexPath(TableView, const IndexPath& path) override;

 private:
  struct Group {
    String title;
    int64_t first, count = 0;  // the index of the group's first choice, and the number of its choices
    CGFloat headingHeight() const;
  };
  int64_t indexOfChoiceAt(const IndexPath& path) const;
  IndexPath indexPathOfChoice(int64_t index) const;  // null for `none`
  void highlightChoice(int64_t index);
  void highlightNextFrom(int64_t from, int64_t direction);
  void highlightChoiceStartingWith(const std::string& text);

  Ref<UITableView> table_;
  std::vector<Choice> choices_;
  std::vector<Group> groups_;
  CGFloat height_ = 0;
  // The row with the checkmark, and the highlighted row, which the arrow keys move.
  int64_t checked_ = none, highlighted_ = none;
  std::string typed_;  // letters that were typed without a pause
  double typedAt_ = 0;
};
