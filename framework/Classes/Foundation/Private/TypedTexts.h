// What somebody has typed on a screen, kept while its views are made anew.
#pragma once
#include "platform/UIKit/Views/UIView.h"

class TypedTexts {
 public:
  explicit TypedTexts(const Ref<UIView>& screen);
  void giveBack() const;  // and goes on where somebody was typing

 private:
  struct Field {
    Ref<UIView> control;
    String name, text;
    bool isTypedIn;
  };
  static void collect(const Ref<UIView>& view, std::vector<Field>& fields);
  std::vector<Field> fieldsNow() const;  // from the top down

  Ref<UIView> screen_;
  std::vector<Field> fields_;
};
