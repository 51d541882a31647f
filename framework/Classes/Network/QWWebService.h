// The base class for clients of a web service. It adds the base URL, parameters and headers that all requests have in
// common. Use it on the main thread.
#pragma once
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Network/QWWebRequest.h"

class QWWebService : public NSObject {
  OBJECT(QWWebService, NSObject)
  void init() override;

  // Returns the shared instance of the subclass, which is created on first use.
  static Object sharedWebService(Class& receiver) { return sharedInstance(receiver); }
  OPERATION("sharedWebService", sharedWebService)
  static void setSharedWebService(Class& receiver, const Ref<QWWebService>& service) {
    setSharedInstance(receiver, service);
  }
  OPERATION("setSharedWebService:", setSharedWebService)

  PROPERTY(Ref<NSURL>, baseURL, setBaseURL)  // put in front of every path; may be null
  PROPERTY(MutableDictionary, defaultParams, setDefaultParams)
  PROPERTY(MutableDictionary, defaultHeaders, setDefaultHeaders)

  // Creates a request but doesn't start it. `params` replace default parameters of the same name.
  Ref<QWWebRequest> requestForPathParams(const String& path, const Dictionary& params) const;
  Ref<QWWebRequest> performRequest(const Ref<QWWebRequest>& request) const;
};
