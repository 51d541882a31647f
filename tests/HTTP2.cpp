#include "tests/HTTP2.h"

#include <nghttp2/nghttp2.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

#include "catalogue/Letters.h"

namespace {

// An HTTP/2 request, which is forwarded to the server's handler over HTTP/1.1, and its response.
struct Stream {
  int connection = -1;
  std::string method, path, fields;
  std::string response;  // the part that hasn't been sent to the client yet
  bool hasHead = false, hasEnded = false;
  size_t bytesLeft = SIZE_MAX;  // the remaining bytes of the body, if its length is known

  bool canReceiveMore() const { return !hasEnded && response.size() < 1 << 18; }
};

class Session {
 public:
  Session(SSL* client, const HTTPServer::Connect& connect) : client_(client), connect_(connect) {
    nghttp2_session_callbacks* callbacks;
    nghttp2_session_callbacks_new(&callbacks);
    nghttp2_session_callbacks_set_on_begin_headers_callback(callbacks, connectStream);
    nghttp2_session_callbacks_set_on_header_callback(callbacks, addField);
    nghttp2_session_callbacks_set_on_frame_recv_callback(callbacks, forwardHead);
    nghttp2_session_callbacks_set_on_data_chunk_recv_callback(callbacks, forwardBody);
    nghttp2_session_callbacks_set_on_stream_close_callback(callbacks, closeStream);
    nghttp2_session_server_new(&session_, callbacks, this);
    nghttp2_session_callbacks_del(callbacks);
    nghttp2_submit_settings(session_, NGHTTP2_FLAG_NONE, nullptr, 0);
  }
  ~Session() {
    nghttp2_session_del(session_);
    for (auto& [id, stream] : streams_) ended_.push_back(stream.connection);
    closeEnded();
  }
  void serve() {
    while (writeToClient() && awaitInput()) {
    }
  }

 private:
  // Sends all frames that are ready in a single write, as servers do with short responses.
  bool writeToClient() {
    std::string output;
    const uint8_t* bytes;
    for (ssize_t count; (count = nghttp2_session_mem_send(session_, &bytes)) > 0;)
      output.append(reinterpret_cast<const char*>(bytes), size_t(count));
    bool isSent = output.empty() || SSL_write(client_, output.data(), int(output.size())) > 0;
    closeEnded();
    return isSent && (nghttp2_session_want_read(session_) || nghttp2_session_want_write(session_));
  }
  void closeEnded() {
    for (auto connection : ended_) close(connection);
    ended_.clear();
  }

  bool awaitInput() {
    std::vector<pollfd> sockets{{SSL_get_fd(client_), POLLIN, 0}};
    for (auto& [id, stream] : streams_)
      sockets.push_back({stream.canReceiveMore() ? stream.connection : -1, POLLIN, 0});
    if (!SSL_pending(client_)) poll(sockets.data(), sockets.size(), -1);
    auto socket = sockets.begin();
    for (auto& [id, stream] : streams_)
      if ((++socket)->revents) readResponse(id, stream);
    return !(SSL_pending(client_) || sockets[0].revents) || readFromClient();
  }
  bool readFromClient() {
    uint8_t part[1 << 14];
    auto count = SSL_read(client_, part, sizeof part);
    return count > 0 && nghttp2_session_mem_recv(session_, part, size_t(count)) == count;
  }

  void readResponse(int32_t id, Stream& stream) {
    char part[1 << 16];
    auto count = recv(stream.connection, part, sizeof part, 0);
    stream.hasEnded = count <= 0;
    if (count > 0) stream.response.append(part, size_t(count));
    if (stream.hasHead)
      nghttp2_session_resume_data(session_, id);
    else if (auto end = stream.response.find("\r\n\r\n"); end != std::string::npos)
      submitHead(id, stream, end + 2);
    else if (stream.hasEnded)
      nghttp2_submit_rst_stream(session_, NGHTTP2_FLAG_NONE, id, NGHTTP2_INTERNAL_ERROR);
  }
  void submitHead(int32_t id, Stream& stream, size_t length) {
    std::vector<std::pair<std::string, std::string>> fields{{":status", stream.response.substr(9, 3)}};
    for (size_t from = stream.response.find("\r\n") + 2, to; from < length; from = to + 2) {
      to = stream.response.find("\r\n", from);
      auto colon = stream.response.find(':', from);
      auto name = inSmallLetters(stream.response.substr(from, colon - from));
      auto value = stream.response.substr(colon + 2, to - colon - 2);
      if (name == "content-length") stream.bytesLeft = std::stoul(value);
      if (name != "connection") fields.emplace_back(name, value);
    }
    if (std::string_view(stream.response).substr(0, length).find("application/json") != std::string::npos)
      std::erase_if(fields, [](auto& field) { return field.first == "content-length"; });
    stream.response.erase(0, length + 2);
    stream.hasHead = true;
    std::vector<nghttp2_nv> headers;
    auto bytes = [](std::string& text) { return reinterpret_cast<uint8_t*>(text.data()); };
    for (auto& [name, value] : fields)
      headers.push_back({bytes(name), bytes(value), name.size(), value.size(), NGHTTP2_NV_FLAG_NONE});
    nghttp2_data_provider body{{.ptr = &stream}, readBody};
    nghttp2_submit_response(session_, id, headers.data(), headers.size(), &body);
  }
  static ssize_t readBody(nghttp2_session*, int32_t, uint8_t* bytes, size_t capacity, uint32_t* flags,
                          nghttp2_data_source* source, void*) {
    auto& stream = *static_cast<Stream*>(source->ptr);
    auto count = std::min({capacity, stream.response.size(), stream.bytesLeft});
    memcpy(bytes, stream.response.data(), count);
    stream.response.erase(0, count);
    stream.bytesLeft -= count;
    bool isComplete = !stream.bytesLeft || (stream.hasEnded && stream.response.empty());
    if (isComplete) *flags |= NGHTTP2_DATA_FLAG_EOF;
    return count || isComplete ? ssize_t(count) : ssize_t(NGHTTP2_ERR_DEFERRED);
  }

  // ---- requests

  Stream* stream(int32_t id) {
    auto found = streams_.find(id);
    return found == streams_.end() ? nullptr : &found->second;
  }
  static void send(const Stream& stream, std::string_view bytes) {
    while (!bytes.empty()) {
      auto count = ::send(stream.connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
      if (count <= 0) return;
      bytes.remove_prefix(size_t(count));
    }
  }
  static int connectStream(nghttp2_session*, const nghttp2_frame* frame, void* self) {
    auto& session = *static_cast<Session*>(self);
    session.streams_[frame->hd.stream_id].connection = session.connect_();
    return 0;
  }
  static int addField(nghttp2_session*, const nghttp2_frame* frame, const uint8_t* nameBytes, size_t nameLength,
                      const uint8_t* valueBytes, size_t valueLength, uint8_t, void* self) {
    auto stream = static_cast<Session*>(self)->stream(frame->hd.stream_id);
    if (!stream) return 0;
    std::string name(reinterpret_cast<const char*>(nameBytes), nameLength);
    std::string value(reinterpret_cast<const char*>(valueBytes), valueLength);
    if (name == ":method")
      stream->method = value;
    else if (name == ":path")
      stream->path = value;
    else if (name != ":scheme")
      stream->fields += (name == ":authority" ? "host" : name) + ": " + value + "\r\n";
    return 0;
  }
  static int forwardHead(nghttp2_session*, const nghttp2_frame* frame, void* self) {
    auto stream = static_cast<Session*>(self)->stream(frame->hd.stream_id);
    if (stream && frame->hd.type == NGHTTP2_HEADERS)
      send(*stream,
           stream->method + " " + stream->path + " HTTP/1.1\r\n" + stream->fields + "connection: close\r\n\r\n");
    return 0;
  }
  static int forwardBody(nghttp2_session*, uint8_t, int32_t id, const uint8_t* bytes, size_t count, void* self) {
    if (auto stream = static_cast<Session*>(self)->stream(id))
      send(*stream, {reinterpret_cast<const char*>(bytes), count});
    return 0;
  }
  static int closeStream(nghttp2_session*, int32_t id, uint32_t, void* self) {
    auto& session = *static_cast<Session*>(self);
    if (auto stream = session.stream(id)) session.ended_.push_back(stream->connection);
    session.streams_.erase(id);
    return 0;
  }

  SSL* client_;
  const HTTPServer::Connect& connect_;
  nghttp2_session* session_;
  std::map<int32_t, Stream> streams_;
  std::vector<int> ended_;  // connections of ended streams, whose last bytes may still have to be sent
};

}  // namespace

void speakHTTP2(HTTPServer& server) {
  server.setHTTP2([](SSL* client, auto& connect) { Session(client, connect).serve(); });
}
