// A list of rows.
#pragma once
#include "platform/UIKit/Views/UIScrollView.h"

enum UITableViewStyle : int64_t { UITableViewStylePlain, UITableViewStyleGrouped };
enum UITableViewCellSeparatorStyle : int64_t {
  UITableViewCellSeparatorStyleNone,
  UITableViewCellSeparatorStyleSingleLine,
  UITableViewCellSeparatorStyleSingleLineEtched
};

class UITableView : public UIScrollView {
  OBJECT(UITableView, UIScrollView)
  UITableView();
  void init(CGRect frame, UITableViewStyle style);

  READONLY(UITableViewStyle, style)
  PROPERTY(UITableViewCellSeparatorStyle, separatorStyle, setSeparatorStyle)
  PROPERTY(Ref<UIColor>, separatorColor, setSeparatorColor)

  // Above and below the rows, as wide as the table. Their height is taken when they are set.
  ACCESSORS(Ref<UIView>, tableHeaderView, setTableHeaderView)
  ACCESSORS(Ref<UIView>, tableFooterView, setTableFooterView)
  ACCESSORS(Ref<UIView>, backgroundView, setBackgroundView)  // it fills the table and doesn't scroll

  void layoutSubviews() override;

 private:
  struct Edge {
    Ref<UIView> view;
    CGFloat height = 0;
  };
  void hold(Edge& edge, const char* key, const Ref<UIView>& view);

  UITableViewStyle style_ = UITableViewStylePlain;
  Edge header_, footer_;
  Ref<UIView> backgroundView_;
};
