/*
 * Writes a form with the encoder and reads it back with the parser, then feeds the parser damaged
 * bodies. A helper flattens the parsed parts into one string, so each case is a single comparison.
 */
#include <gtest/gtest.h>

#include "framework/Classes/Network/QWMultipartEncoder.h"
#include "framework/Classes/Network/QWMultipartParser.h"

namespace {

// Follows the order the parser needs: preamble, then headers and body of a part, then the boundary
// that tells whether another part follows. The error is checked before a part is added, so a
// damaged part leaves no text but the intact ones before it stay.
std::string parts(const std::string& body, const char* boundary) {
  auto parser = make<QWMultipartParser>(make<NSData>(body), boundary);
  std::string all;
  for (bool more = parser->skipPreamble(); more; more = parser->readBoundary()) {
    auto headers = parser->readHeaders();
    auto data = parser->readBodyData();
    if (parser->error()) break;
    for (auto& [name, value, hash] : headers)
      all += name->description()->utf8() + "=" + value->description()->utf8() + ";";
    all += data->string() + "|";
  }
  return all + (parser->error() ? "damaged" : "");
}

TEST(Multipart, IsWrittenAndReadBack) {
  auto encoder = make<QWMultipartEncoder>();
  EXPECT_FALSE(encoder->contentType());
  EXPECT_FALSE(encoder->finalizedData());
  encoder->addFieldWithValueForNameContentType("1", "a");
  auto type = encoder->contentType()->utf8();
  // The encoder chooses the boundary, so the test cuts it out after the 9 characters of
  // "boundary=".
  auto boundary = type.substr(type.find("boundary=") + 9);
  EXPECT_EQ(type, "multipart/form-data; charset=utf-8; boundary=" + boundary);
  EXPECT_EQ(encoder->finalizedData()->string(),
            "\r\n--" + boundary +
                "\r\nContent-Disposition: form-data; name=\"a\"\r\nContent-Type: text/plain\r\n\r\n1" + "\r\n--" +
                boundary + "--\r\n");
  // Fields can still be added after the data was finalized once. The content holds the start of a
  // boundary and a zero byte, hence the explicit length of 5; the quote and line break in the name
  // must be escaped, or they would end the header.
  encoder->addFileWithDataForNameFileNameContentType(make<NSData>(std::string("\r\n--\0", 5)), "b\"\r\nX: y", "é.png",
                                                     "image/png");
  EXPECT_EQ(parts("before" + encoder->finalizedData()->string(), boundary.c_str()),
            "Content-Disposition=form-data; name=\"a\";Content-Type=text/plain;1|"
            "Content-Disposition=form-data; name=\"b%22%0D%0AX: y\"; filename=\"é.png\";Content-Type=image/png;" +
                std::string("\r\n--\0|", 6));
}

TEST(Multipart, ReportsDamagedParts) {
  // A body in which no part begins is empty, not damaged.
  EXPECT_EQ(parts("", "B"), "");
  EXPECT_EQ(parts("no boundary", "B"), "");
  EXPECT_EQ(parts("--B--", "B"), "");
  EXPECT_EQ(parts("--B\r\nA: 1\r\n\r\nx\r\n--B--", "B"), "A=1;x|");
  for (auto body : {"--B", "--Bx", "--B\r\nA: 1", "--B\r\nA\r\n\r\nx\r\n--B--", "--B\r\nA: 1\r\n\r\nx",
                    "--B\r\n\xFF: 1\r\n\r\nx\r\n--B--"})
    EXPECT_EQ(parts(body, "B"), "damaged") << body;
  EXPECT_EQ(parts("--B\r\nA: 1\r\n\r\nx\r\n--B?!", "B"), "A=1;x|damaged");
}

}  // namespace
