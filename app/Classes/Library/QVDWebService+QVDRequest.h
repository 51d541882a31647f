// Creates the URLs of the catalogue, and requests that turn its responses into records.
#pragma once
#include "framework/Classes/Network/QWWebRequest.h"

// Versions of the catalogue's interface. Each has its own form of URLs.
enum QVDCatalogueVersion : int32_t {
  QVDCatalogueVersionOld = 0,
  QVDCatalogueVersionSite = 1,
  QVDCatalogueVersionNew = 3
};

// Returns null for the names "." and "..", which would lead to another folder, for an unknown version, and for a
// resource (`apps`) that the newest version doesn't have. The newest version only uses "page" and the search words of
// the parameters. The older versions use all parameters.
Ref<NSURL> urlForAppsActionsParamParametersAppendAPIKeyApiVersion(const String& apps, const String& actions,
                                                                  const String& param, const Dictionary& parameters,
                                                                  bool appendAPIKey, int32_t apiVersion);
inline Ref<NSURL> urlForAppsActionsParamParametersApiVersion(const String& apps, const String& actions,
                                                             const String& param, const Dictionary& parameters,
                                                             int32_t apiVersion) {
  return urlForAppsActionsParamParametersAppendAPIKeyApiVersion(apps, actions, param, parameters, true, apiVersion);
}

// Describes how a list is requested from the catalogue. The default values are for a list of films and for the newest
// version of the catalogue's interface.
struct CatalogueFeed {
  String documentKey = {};
  String resource = {}, action = {}, param = {};
  enum { Elsewhere, InAction, InParam } language = Elsewhere;  // the part of the URL with the language
  Dictionary parameters = {};
  String objectsKeyPath = "data";  // where the response has the list
  String mappings = "$QVDMovie";
  int64_t page = 1;          // only for QVDCatalogueVersionNew; older versions get a range
  int64_t maximumCount = 0;  // maximum number of objects per response; 0 for all
  int32_t apiVersion = QVDCatalogueVersionNew;
};
// Returns a request that isn't started yet. It creates a list of new records, with a null in place of each record that
// can't be opened. If `objectToComplete` is given, the response fills that object instead.
Ref<QWWebRequest> requestForFeedRangeObjectToComplete(const CatalogueFeed& feed, NSRange range,
                                                      const Object& objectToComplete);
