// The catalogue's addresses, and requests that turn its answers into records.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

// The catalogue's interface has grown over the years. Each version has addresses of its own form.
enum QVDCatalogueVersion : int32_t {
  QVDCatalogueVersionOld = 0,
  QVDCatalogueVersionSite = 1,
  QVDCatalogueVersionNew = 3
};

// Empty where a name can't stand in an address. Of the parameters, the newest version gets the "page" and what is
// searched for, the others get all.
Ref<NSURL> urlForAppsActionsParamParametersAppendAPIKeyApiVersion(const String& apps, const String& actions,
                                                                  const String& param, const Dictionary& parameters,
                                                                  bool appendAPIKey, int32_t apiVersion);
inline Ref<NSURL> urlForAppsActionsParamParametersApiVersion(const String& apps, const String& actions,
                                                             const String& param, const Dictionary& parameters,
                                                             int32_t apiVersion) {
  return urlForAppsActionsParamParametersAppendAPIKeyApiVersion(apps, actions, param, parameters, true, apiVersion);
}

// What a list of the catalogue is asked with. Films come from its newest interface unless something else is said.
struct CatalogueFeed {
  String documentKey = {};
  String resource = {}, action = {}, param = {};
  enum { Elsewhere, InAction, InParam } language = Elsewhere;  // where the films' language stands: it may change
  Dictionary parameters = {};
  String objectsKeyPath = "data";  // in the answer
  String mappings = "$QVDMovie";
  int64_t page = 1;          // which the newest interface is asked for; the others are told the range
  int64_t maximumCount = 0;  // of the objects of an answer; all where it is below 1
  int32_t apiVersion = QVDCatalogueVersionNew;
};
// Not started yet. The objects in the range become new records, with a null in place of each that leads nowhere; or the
// answer completes the one that is given.
Ref<QWWebRequest> requestForFeedRangeObjectToComplete(const CatalogueFeed& feed, NSRange range,
                                                      const Object& objectToComplete);
