// A field for words to be searched: it tells of them a moment after the last letter, or at once with return. Blanks
// around them don't count, and the same words are told once.
#pragma once
#include "platform/UIKit/Bars/UISearchBar.h"

class QVDSearchBar : public UISearchBar, public UISearchBarDelegate {
  OBJECT(QVDSearchBar, UISearchBar)
  using WordsBlock = std::function<void(const String& words)>;
  void init(const WordsBlock& search);
  void layoutSubviews() override;
  void dealloc() override;
  PROPERTY(String, words, setWords)  // told last; at first there are none

  void searchBarTextDidChange(SearchBar bar, const String& text) override;
  void searchBarSearchButtonClicked(SearchBar bar) override;
  void search();
  OPERATION("search", search)

 private:
  WordsBlock search_;
};
