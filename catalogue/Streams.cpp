#include "catalogue/Streams.h"

#include <vector>

#include "catalogue/Pictures.h"

// ---- the boxes that an MP4 consists of

static std::string number(uint64_t value, int bytes = 4) {
  std::string text;
  while (bytes-- > 0) text += char(value >> bytes * 8);
  return text;
}
static std::string box(const char* name, const std::string& content) {
  return number(content.size() + 8) + name + content;
}
static std::string zeros(size_t count) { return std::string(count, 0); }

static const std::string upright = number(0x10000) + zeros(12) + number(0x10000) + zeros(12) + number(0x40000000);

static constexpr int framesASecond = 8, seconds = 4, frames = framesASecond * seconds;

static std::string sampleDescription(int width, int height) {
  auto entry = zeros(6) + number(1, 2) + zeros(16) + number(uint64_t(width), 2) + number(uint64_t(height), 2) +
               number(0x480000) + number(0x480000) + zeros(4) + number(1, 2) + zeros(32) + number(24, 2) +
               number(0xFFFF, 2);
  return box("stsd", number(0) + number(1) + box("jpeg", entry));
}
static std::string movie(int width, int height, const std::vector<std::string>& pictures, size_t begin) {
  std::string sizes, places;
  for (auto& picture : pictures) {
    sizes += number(picture.size());
    places += number(begin);
    begin += picture.size();
  }
  auto count = number(pictures.size());
  auto samples = sampleDescription(width, height) + box("stts", number(0) + number(1) + count + number(1)) +
                 box("stsc", number(0) + number(1) + number(1) + number(1) + number(1)) +
                 box("stsz", zeros(8) + count + sizes) + box("stco", number(0) + count + places);
  auto reference = box("dinf", box("dref", number(0) + number(1) + box("url ", number(1))));
  auto media = box("mdhd", zeros(12) + number(framesASecond) + count + number(0x55C4, 2) + zeros(2)) +
               box("hdlr", zeros(8) + "vide" + zeros(13)) +
               box("minf", box("vmhd", number(1) + zeros(8)) + reference + box("stbl", samples));
  auto track = box("tkhd", number(3) + zeros(8) + number(1) + zeros(4) + count + zeros(16) + upright +
                               number(uint64_t(width) << 16) + number(uint64_t(height) << 16)) +
               box("mdia", media);
  auto header = zeros(12) + number(framesASecond) + count + number(0x10000) + number(0x100, 2) + zeros(10) + upright +
                zeros(24) + number(2);
  return box("moov", box("mvhd", header) + box("trak", track));
}

std::string streamOf(const Film& film, int height) {
  int width = height * 16 / 9 / 2 * 2;
  std::vector<std::string> pictures;
  std::string all;
  for (int i = 0; i < frames; ++i) {
    pictures.push_back(frameOf(film, width, height, double(i) / frames));
    all += pictures.back();
  }
  auto kind = box("ftyp", "isom" + number(0x200) + "isomiso2mp41");
  auto begin = kind.size() + movie(width, height, pictures, 0).size() + 8;
  return kind + movie(width, height, pictures, begin) + box("mdat", all);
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
  auto rest = film.texts[language];
  for (int second = 0; !rest.empty(); ++second) {  // a sentence each second
    auto end = std::min(rest.find_first_of(".:") + 1, rest.size());
    if (!end) end = rest.size();
    text += "<TextSample sampleTime=\"00:00:0" + std::to_string(second) + ".000\" xml:space=\"preserve\">" +
            escaped(rest.substr(0, end)) + "</TextSample>\n";
    rest.remove_prefix(std::min(rest.find_first_not_of(' ', end), rest.size()));
  }
  return text + "</TextStream>\n";
}
