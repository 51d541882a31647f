// The page of the catalogue's site where the member rents a film. So far it only holds what is to be loaded: there is
// no web view yet that could show it.
#pragma once
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/UIKit/Controllers/UIViewController.h"

class WebViewController : public UIViewController {
  OBJECT(WebViewController, UIViewController)
  PROPERTY(Ref<NSURL>, url, setUrl)        // or a whole request
  PROPERTY(String, token, setToken, Copy)  // the member's; the request carries it already
  PROPERTY(Ref<NSMutableURLRequest>, request, setRequest)

  void viewDidLoad() override;
  void dismissMe();
  OPERATION("dismissMe", dismissMe)
};
