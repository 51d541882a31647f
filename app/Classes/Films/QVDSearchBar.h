// A search field that calls a block with the words half a second after the last keystroke, or at once on return.
// Leading and trailing spaces are ignored, and the block isn't called twice in a row for the same words.
#pragma once
#include "platform/UIKit/Bars/UISearchBar.h"

class QVDSearchBar : public UISearchBar, public UISearchBarDelegate {
  OBJECT(QVDSearchBar, UISearchBar)
  using WordsBlock = std::function<void(const String& words)>;
  void init(const WordsBlock& search);
  void layoutSubviews() override;
  void dealloc() override;
  PROPERTY(String, words, setWords)  // of the last search; empty before the first one

  void searchBarTextDidChange(SearchBar bar, const String& text) override;
  void searchBarSearchButtonClicked(SearchBar bar) override;
  void search();
  OPERATION("search", search)

 private:
  WordsBlock search_;
};
