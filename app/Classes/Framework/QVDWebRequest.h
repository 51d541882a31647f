// An HTTP request as an operation for queues. It decodes the response or writes it to a file, and reports each step to
// its delegate on the main thread. Failed requests aren't repeated.
#pragma once
#include "framework/Classes/Network/PartialDownload.h"
#include "platform/Foundation/Files/NSOutputStream.h"
#include "platform/Foundation/RunLoops/NSOperation.h"
#include "platform/Foundation/Web/NSURLConnection.h"

class QVDWebRequest;

inline constexpr char QVDWebRequestHTTPErrorDomain[] = "QVDWebRequestHTTPErrorDomain";  // codes are HTTP statuses

class QVDWebRequestDelegate {
 public:
  using Request = const Ref<QVDWebRequest>&;
  virtual void requestDidReceiveResponse(Request, const Ref<NSURLResponse>&) {}
  virtual void requestDidReceivePartialDataProgress(Request, const Data&, float) {}
  virtual void requestDidFinishLoading(Request) {}
  // Not called if the response is written to a file.
  virtual void requestDidReceiveDataWithResponseHeaders(Request, const Data&, const Dictionary&) {}
  virtual void requestDidReceiveValue(Request, const Object&) {}
  virtual void requestDidFailWithError(Request, const Ref<NSError>&) {}

 protected:
  ~QVDWebRequestDelegate() = default;
};

class QVDWebRequest : public NSOperation, public NSURLConnectionDelegate {
  OBJECT(QVDWebRequest, NSOperation)
  void init() override { init(nullptr); }
  void init(const Ref<NSURL>& url);
  static Ref<QVDWebRequest> requestWithURL(const Ref<NSURL>& url);  // null unless http or https
  static Ref<QVDWebRequest> requestWithURLStringParams(const String& address, const Dictionary& params);
  static Ref<QVDWebRequest> requestWithURLStringParamsDelegate(const String& address, const Dictionary& params,
                                                               const Ref<QVDWebRequestDelegate>& delegate);
  static Ref<QVDWebRequest> requestWithMethodURLStringParamsDelegate(const String& method, const String& address,
                                                                     const Dictionary& params,
                                                                     const Ref<QVDWebRequestDelegate>& delegate);
  static Ref<NSMutableURLRequest> defaultURLRequestForURL(const Ref<NSURL>& url);
  static String defaultUserAgentString();
  static Ref<NSCachedURLResponse> cachedResponseForURL(const Ref<NSURL>& url);

  void setMethod(const String& method) { request_->setHTTPMethod(method); }
  void setBodyData(const Data& data);
  void setBodyParams(const Dictionary& params);  // sends a form by POST
  void setBasicAuthWithUsernamePassword(const String& username, const String& password);
  // Writes the response to a file. It is appended to an existing file unless `allowOverwrite` is true.
  void setDestinationAllowOverwrite(const String& path, bool allowOverwrite);

  void startAsynchronous();  // on a queue that these calls share
  void start() override;
  void cancel() override;
  bool isConcurrent() const override { return true; }
  String description() const override;

  READONLY(Ref<NSURL>, URL)
  ACCESSORS(Dictionary, headers, setHeaders)  // setting it adds to the existing headers
  PROPERTY(Weak<QVDWebRequestDelegate>, delegate, setDelegate)
  PROPERTY(Object, userInfo, setUserInfo)  // for the caller's own use
  PROPERTY(String, username, setUsername, Copy)
  PROPERTY(String, password, setPassword, Copy)
  PROPERTY(String, destinationPath, setDestinationPath, Copy)
  PROPERTY(bool, allowDestinationOverwrite, setAllowDestinationOverwrite)
  void setDestinationFile(const PartialDownload& file) { destinationFile_ = file; }  // state of a partial file
  // For films: if the response is a web page, JSON or XML, the request fails and writes nothing to the destination. The
  // same applies to a playlist, which can be played but not saved as one file.
  PROPERTY(bool, refusesPages, setRefusesPages)

  PROPERTY(Ref<NSHTTPURLResponse>, response, setResponse)
  PROPERTY(Ref<NSURLConnection>, connection, setConnection)
  PROPERTY(Ref<NSMutableData>, receivedData, setReceivedData)
  PROPERTY(Ref<NSOutputStream>, destinationStream, setDestinationStream)

  static bool isFileStatus(int64_t status);  // 200 (the whole file) or 206 (a part)
  // Returns whether the destination has the complete file, from this request or an earlier one.
  bool isDestinationComplete() const;
  static Ref<NSError> errorForStatusCode(int64_t status);
  static bool isPermanentFailure(int64_t status);  // trying again would not help

  void connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>& connection,
                                                   const Ref<NSURLAuthenticationChallenge>& challenge) override;
  void connectionDidReceiveResponse(const Ref<NSURLConnection>& connection,
                                    const Ref<NSURLResponse>& response) override;
  void connectionDidReceiveData(const Ref<NSURLConnection>& connection, const Data& data) override;
  void connectionDidFinishLoading(const Ref<NSURLConnection>& connection) override;
  void connectionDidFailWithError(const Ref<NSURLConnection>& connection, const Ref<NSError>& error) override;

 private:
  void beginRequest();
  void connect();
  bool openDestination();
  void overwriteDestinationLater();
  bool writeToDestination(const Data& data);
  bool isWebPage(std::string_view beginning) const;
  void requestWholeFile();
  void requestWholeFileOrFail();
  bool exceedsContentRange() const;
  void decodeResponse();
  void fail(const Ref<NSError>& error);
  void endRequest();
  void notifyDelegate(std::function<void(QVDWebRequestDelegate&, const Ref<QVDWebRequest>&)> notification);

  Ref<NSMutableURLRequest> request_;
  std::atomic<bool> wasStarted_{false};
  PartialDownload destinationFile_;
  bool overwritesDestination_ = false;             // the next data overwrites the file
  int64_t existingBytes_ = 0, receivedBytes_ = 0;  // in the file before this response, and of this response
};
