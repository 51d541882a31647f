// Shows a page of the catalogue's site where the member rents a film.
#pragma once
#include "platform/Foundation/Web/NSURLRequest.h"
#include "platform/UIKit/Controllers/UIViewController.h"

class WebViewController : public UIViewController {
  OBJECT(WebViewController, UIViewController)
  PROPERTY(String, token, setToken, Copy)  // the member's; the request carries it already
  PROPERTY(Ref<NSMutableURLRequest>, request, setRequest)

  void viewDidLoad() override;
  void dismissMe();
  OPERATION("dismissMe", dismissMe)
};
