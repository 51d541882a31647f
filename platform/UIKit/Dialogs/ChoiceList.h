// A list in a popover, to choose one of its rows: with a finger, or with the keys that lists of the desktop know.
#pragma once
#include "platform/UIKit/Controllers/UIViewController.h"
#include "platform/UIKit/Device/DesktopInput.h"
#include "platform/UIKit/Lists/UITableView.h"

class ChoiceList : public UIViewController, public UITableViewDataSource, public UITableViewDelegate {
  OBJECT(ChoiceList, UIViewController)
  struct Choice {
    String title;
    String group;  // neighbours of one group stand below its title
    bool isEnabled = true;
  };
  static constexpr int64_t none = -1;
  void setChoices(std::vector<Choice> choices, int64_t current);  // also while it shows

  std::function<void(int64_t index)> onChoice;  // or none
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
    int64_t first, count = 0;  // choices
    CGFloat headingHeight() const;
  };
  int64_t indexOfChoiceAt(const IndexPath& path) const;
  IndexPath pathOfChoice(int64_t index) const;  // nothing for none
  void highlightChoice(int64_t index);
  void highlightNextFrom(int64_t from, int64_t way);
  void highlightTyped(const std::string& text);

  Ref<UITableView> table_;
  std::vector<Choice> choices_;
  std::vector<Group> groups_;
  CGFloat height_ = 0;
  int64_t checked_ = none, highlighted_ = none;  // the latter is what keys have reached
  std::string typed_;                            // in one go, the last time
  double typedAt_ = 0;
};
