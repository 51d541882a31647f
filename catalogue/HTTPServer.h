// A small web server on this machine, plain or secure, with a thread for each connection. It knows nothing of what it
// serves: a handler answers each request, by hand where it wants to, so that it can also answer badly.
#pragma once
#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <thread>

#include "catalogue/Certificate.h"

struct HTTPRequest {
  std::string method, path, query, body;       // path and query with their escapes
  std::map<std::string, std::string> headers;  // names in small letters

  std::string header(const std::string& name) const;  // empty where there is none
};
std::string withoutEscapes(std::string_view text);
std::map<std::string, std::string> parametersOf(std::string_view text);  // of a query, or of a form in a body

// One request, and the connection on which it is answered.
class HTTPExchange {
 public:
  HTTPRequest request;

  // The headers are whole lines: "Content-Type: text/plain\r\n".
  void answer(int status, std::string_view body, const std::string& headers = "");
  void answerPart(std::string_view whole, const std::string& headers = "");  // the range that the request asks for
  void redirect(const std::string& address, int status = 302);

  // By hand, well or badly.
  void head(int status, const std::string& headers);
  void send(std::string_view bytes);
  void breakOff();
  void reset();
  void stall();                          // says nothing until the client or the server goes
  bool isOpen() const { return open_; }  // false once the client has gone

 private:
  friend class HTTPServer;
  explicit HTTPExchange(int socket) : socket_(socket) {}
  bool read();
  bool readMore();
  bool parse(std::string_view head);
  bool readBody();

  int socket_;
  struct ssl_st* secure_ = nullptr;
  bool open_ = true;
  std::string rest_;  // what has arrived beyond the request
};

class HTTPServer {
 public:
  using Handler = std::function<void(HTTPExchange&)>;

  // On a port of its own. With a certificate it speaks https only. Raises std::system_error where no port is free.
  explicit HTTPServer(Handler handler);
  HTTPServer(Handler handler, const Certificate& certificate);
  ~HTTPServer();  // ends all connections

  // Offers HTTP/2 to secure clients, and leaves those that choose it to `speak`. Each call of `connect` returns a
  // socket on which the handler answers one client by HTTP/1.1; the caller closes it. Set this before the first client
  // comes.
  using Connect = std::function<int()>;
  using Speaker = std::function<void(struct ssl_st* client, const Connect& connect)>;
  void setHTTP2(Speaker speak);

  int port() const { return port_; }
  std::string address(const std::string& path = "") const;  // http://127.0.0.1:PORT/path

 private:
  void listen();
  void accept();
  void begin(int socket, bool isSecure);
  void serve(int socket, bool isSecure);
  int connect();

  Handler handler_;
  Speaker speakHTTP2_;
  std::shared_ptr<struct ssl_ctx_st> security_;
  int listener_ = -1, port_ = 0;
  std::thread acceptor_;

  std::mutex lock_;
  std::condition_variable ended_;
  std::set<int> connections_;
};
