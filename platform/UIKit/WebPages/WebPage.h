// A page in the browser. It owns the parts that handle loading, input, images and so on.
#pragma once
#include "platform/UIKit/WebPages/PageClipboard.h"
#include "platform/UIKit/WebPages/PageDialogs.h"
#include "platform/UIKit/WebPages/PageDocuments.h"
#include "platform/UIKit/WebPages/PageFilms.h"
#include "platform/UIKit/WebPages/PageImages.h"
#include "platform/UIKit/WebPages/PageInput.h"
#include "platform/UIKit/WebPages/PageLoads.h"
#include "platform/UIKit/WebPages/PageWindows.h"

class WebPage : public NSObject {
  OBJECT(WebPage, NSObject)
  void init() override {}
  void init(const Ref<WebPageOwner>& owner);
  void close();  // called when the owner is destroyed

  const Ref<BrowserWindow>& window() const { return window_; }
  const Ref<PageImages>& images() const { return images_; }
  const Ref<PageFields>& fields() const { return fields_; }
  const Ref<PageLists>& lists() const { return lists_; }
  const Ref<PageInput>& input() const { return input_; }
  const Ref<PageDialogs>& dialogs() const { return dialogs_; }
  const Ref<PageDocuments>& documents() const { return documents_; }
  const Ref<PageLoads>& loads() const { return loads_; }

 private:
  Ref<BrowserWindow> window_;
  Ref<PageFields> fields_;
  Ref<PageImages> images_;
  Ref<PageLists> lists_;
  Ref<PageInput> input_;
  Ref<PageClipboard> clipboard_;
  Ref<PageDialogs> dialogs_;
  Ref<PageDocuments> documents_;
  Ref<PageFilms> films_;
  Ref<PageLoads> loads_;
  Ref<PageWindows> windows_;
};
