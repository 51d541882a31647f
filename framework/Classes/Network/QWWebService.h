// The base of clients for one web service: what all of its requests have in common. Used on the main thread.
#pragma once
#include "framework/Classes/Foundation/Public/NSObject+QWSingleton.h"
#include "framework/Classes/Network/QWWebRequest.h"

class QWWebService : public NSObject {
  OBJECT(QWWebService, NSObject)
  void init() override;

  // One for each subclass, made when it is first asked for.
  static Object sharedWebService(Class& receiver) { return sharedInstance(receiver); }
  OPERATION("sharedWebService", sharedWebService)
  static void setSharedWebService(Class& receiver, const Ref<QWWebService>& service) {
    setSharedInstance(receiver, service);
  }
  OPERATION("setSharedWebService:", setSharedWebService)

  PROPERTY(Ref<NSURL>, baseURL, setBaseURL)  // stands before every path, if there is one
  PROPERTY(MutableDictionary, defaultParams, setDefaultParams)
  PROPERTY(MutableDictionary, defaultHeaders, setDefaultHeaders)

  // Not scheduled yet. A parameter takes the place of a default one.
  Ref<QWWebRequest> requestForPathParams(const String& path, const Dictionary& params) const;
  Ref<QWWebRequest> performRequest(const Ref<QWWebRequest>& request) const;
};
