#include "catalogue/Page.h"

#include <cstring>

#include "catalogue/Films.h"

std::string html(std::string_view text) {
  std::string result;
  for (char c : text) switch (c) {
      case '&': result += "&amp;"; break;
      case '<': result += "&lt;"; break;
      case '>': result += "&gt;"; break;
      case '"': result += "&quot;"; break;
      case '\'': result += "&#39;"; break;
      default: result += c;
    }
  return result;
}
std::string escapedPart(std::string_view text) {
  static constexpr char digits[] = "0123456789ABCDEF";
  std::string result;
  for (char c : text)
    if (isalnum(uint8_t(c)) || strchr("-._~", c))
      result += c;
    else
      ((result += '%') += digits[uint8_t(c) >> 4]) += digits[c & 15];
  return result;
}

static constexpr char style[] = R"css(
html { background: #101116; color: #e9e7e2; font: 17px/1.5 Helvetica, Arial, sans-serif;
       -webkit-tap-highlight-color: #ffffff33 }
body { margin: 0; padding-bottom: 48px; overflow-wrap: break-word }
img { display: block; width: 100%; height: min(56vw, 45vh, 400px); object-fit: cover;
      -webkit-mask-image: linear-gradient(#000 55%, transparent); mask-image: linear-gradient(#000 55%, transparent) }
main { max-width: 560px; margin: auto; padding: 24px 16px 0 }
img + main { padding-top: 0; margin-top: -32px; position: relative }
h1 { margin: 0 0 4px; font-size: 30px; line-height: 1.2; color: #fc6 }
p { margin: 0 0 20px }
small, label { font-size: 14px; color: #9c9da6 }
.wrong { color: #ff8f7a }
label { display: block; margin: 0 0 16px }
input { display: block; box-sizing: border-box; width: 100%; height: 44px; margin-top: 4px; padding: 0 12px;
        border: 1px solid #ffffff17; border-radius: 5px; background: #1b1d24; color: #e9e7e2; font-size: 17px }
input:focus { outline: 2px solid #fc6 }
button, .button { display: inline-block; height: 44px; margin: 8px 12px 0 0; padding: 0 24px; border: 0;
                  border-radius: 6px; background: #fc6; color: #101116; font: bold 17px/44px Helvetica, Arial, sans-serif;
                  text-decoration: none; cursor: pointer }
.button:not(:only-of-type) { background: #ffffff1a; color: #e9e7e2; font-weight: normal }
ul { margin: 20px 0; padding: 0; list-style: none }
li { padding: 12px 0; border-top: 1px solid #ffffff17 }
li small { display: block }
details { padding: 12px 0; border-top: 1px solid #ffffff17 }
summary { font-weight: bold; cursor: pointer }
details p { margin: 8px 0 0 }
)css";

void answerWith(Question& question, const Page& page, int status) {
  auto text = std::string("<!DOCTYPE html>\n<html lang=\"") + (question.language() == french ? "fr" : "en") +
              "\">\n<meta charset=\"utf-8\">\n"
              "<meta name=\"viewport\" content=\"width=device-width, initial-scale=1\">\n<title>" +
              html(page.title) + "</title>\n<style>" + style + "</style>\n" +
              (page.picture.empty() ? "" : "<img src=\"" + html(page.picture) + "\" alt=\"\">\n") + "<main>\n<h1>" +
              html(page.title) + "</h1>\n" + page.content + "\n</main>\n</html>\n";
  question.exchange.answer(status, text,
                           "Content-Type: text/html; charset=utf-8\r\nCache-Control: no-store\r\n"
                           "Content-Security-Policy: default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; "
                           "form-action 'self' zuvode:; frame-ancestors 'none'; base-uri 'none'\r\n");
}
