#include "tests/catalogue/Talk.h"

namespace {

TEST(Server, ReadsRequestsOneAfterTheOtherAndAnswersRanges) {
  HTTPServer server([](auto& exchange) {
    auto parameters = parametersOf(exchange.request.query + exchange.request.body);
    exchange.answerPart(exchange.request.path + " " + parameters["a b"]);
  });
  auto all = talk(server,
                  "POST /x%20y HTTP/1.1\r\nContent-Length: 10\r\n\r\na+b=%C3%A9"
                  "GET /films?a%20b=1 HTTP/1.1\r\nrange:  bytes=1-5\r\n\r\n"
                  "GET / HTTP/1.1\r\nRange: bytes=9-\r\n\r\n");
  EXPECT_EQ(all,
            "HTTP/1.1 200 OK\r\nAccept-Ranges: bytes\r\nContent-Length: 9\r\n\r\n/x%20y \xC3\xA9"
            "HTTP/1.1 206 Partial Content\r\nAccept-Ranges: bytes\r\nContent-Range: bytes 1-5/8\r\nContent-Length: "
            "5\r\n\r\nfilms"
            "HTTP/1.1 416 Range Not Satisfiable\r\nAccept-Ranges: bytes\r\nContent-Range: bytes */2\r\nContent-Length: "
            "0\r\n\r\n");
}

TEST(Server, RefusesWhatIsNoRequest) {
  HTTPServer server([](auto& exchange) { exchange.answer(200, "served"); });
  for (auto bytes :
       {"\r\n\r\n", "SMTP ready\r\n\r\n", "GET films HTTP/1.1\r\n\r\n", "POST / HTTP/1.1\r\nContent-Length: -1\r\n\r\n",
        "POST / HTTP/1.1\r\nContent-Length: 1e9\r\n\r\n", "POST / HTTP/1.1\r\nContent-Length: 99999999999\r\n\r\n"}) {
    auto said = talk(server, bytes);
    EXPECT_EQ(said.substr(0, 12), "HTTP/1.1 400") << bytes << "\n" << said;
  }
  EXPECT_EQ(talk(server, "POST / HTTP/1.1\r\nContent-Length: 10\r\n\r\nhalf"), "");
  EXPECT_EQ(talk(server, "GET / HTTP/1.1"), "");
}

}  // namespace
