#include "catalogue/Streams.h"

#include <algorithm>
#include <fstream>
#include <sstream>

// Films with the same landscape share a stream.
static std::string_view streamNameFor(Ground ground) {
  switch (ground) {
    case Ground::Hills: return "the-cartographers-daughter";
    case Ground::Sea: return "keeper-of-the-ninth-light";
    case Ground::City: return "kites-over-kilometre-zero";
    case Ground::Forest: return "moth-season";
    case Ground::Dunes: return "what-the-dunes-keep";
    case Ground::Snow: return "snow-on-the-line";
  }
  return "";
}
std::string streamOf(const Film& film, const std::string& quality) {
  std::ifstream file(STREAMS "/" + std::string(streamNameFor(film.ground)) + "-" + quality + ".mp4", std::ios::binary);
  std::ostringstream bytes;
  bytes << file.rdbuf();
  return bytes.str();
}

// ---- captions

static std::string escaped(std::string_view text) {
  std::string result;
  for (char c : text) result += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '"' ? "&quot;" : std::string(1, c);
  return result;
}

std::string captionsOf(const Film& film, int language) {
  std::string text =
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<TextStream version=\"1.1\">\n"
      "<TextStreamHeader width=\"640\" height=\"80\" layer=\"0\" translation_x=\"0\" translation_y=\"280\">\n"
      "<TextSampleDescription horizontalJustification=\"center\" verticalJustification=\"bottom\" backColor=\"0 0 0 "
      "0\">\n"
      "<FontTable><FontTableEntry fontName=\"Helvetica\" fontID=\"1\"/></FontTable>\n"
      "<TextBox top=\"0\" left=\"0\" bottom=\"80\" right=\"640\"/>\n"
      "<Style styles=\"Normal\" fontID=\"1\" fontSize=\"18\" color=\"ff ff ff ff\"/>\n"
      "</TextSampleDescription>\n</TextStreamHeader>\n";
  auto addCaption = [&](int second, std::string_view words) {
    text += "<TextSample sampleTime=\"00:00:" + std::string(second < 10 ? "0" : "") + std::to_string(second) +
            ".000\" xml:space=\"preserve\">" + escaped(words) + "</TextSample>\n";
  };
  int second = 1;
  for (auto rest = film.texts[language]; !rest.empty(); second += 9) {  // a caption for each sentence
    auto end = std::min(rest.find(". ") + 1, rest.size());
    if (!end) end = rest.size();
    addCaption(second, rest.substr(0, end));
    addCaption(second + 7, "");
    rest.remove_prefix(std::min(rest.find_first_not_of(' ', end), rest.size()));
  }
  return text + "</TextStream>\n";
}
