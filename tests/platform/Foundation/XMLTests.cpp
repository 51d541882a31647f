/*
 * Checks reading, searching and writing XML, and the limits set on documents from outside. Most
 * tests pass bytes through read(), which gives a document or else null and an error. Nodes are
 * then reached by name or by XPath, and texts() joins their contents into one string to compare.
 * The later tests make sure that hostile input is refused quickly, with no external file loaded
 * and no entity expanded.
 */
#include <gtest/gtest.h>

#include "platform/Foundation/Archives/NSPropertyListSerialization.h"
#include "platform/Foundation/XML/NSXMLDocument.h"
#include "tests/Folder.h"

namespace {

Ref<NSXMLDocument> read(const std::string& text, Ref<NSError>* error = nullptr) {
  return NSXMLDocument::documentWithData(make<NSData>(text), error);
}
// Every text is followed by a bar, so an empty result differs from a node without text, which
// gives "|".
std::string texts(const Array& nodes) {
  std::string all;
  for (auto& node : nodes) all += as<NSXMLNode>(node)->stringValue()->utf8() + "|";
  return all;
}

// The byte E9 is é in the declared encoding, though not valid UTF-8 here. It stands in a literal
// of its own because raw strings don't interpret escapes.
constexpr char captions[] = R"(<?xml version="1.0" encoding="iso-8859-1"?>
<TextStream version="1.1" xmlns:x="urn:x"><!-- two -->
<TextSample sampleTime="00:00:01.000" x:size="2">Caf)"
                            "\xE9"
                            R"( &amp; <b>th</b>!</TextSample>
<TextSample sampleTime="00:00:02.500"><![CDATA[<Non>]]></TextSample><x:Style>bold</x:Style></TextStream>)";

TEST(XML, GivesAccessToItsNodes) {
  auto document = read(captions);
  auto root = document->rootElement();
  EXPECT_EQ(root->name()->utf8(), "TextStream");
  EXPECT_EQ(root->attributeForName("version")->utf8(), "1.1");
  EXPECT_FALSE(root->attributeForName("Version"));
  auto samples = root->elementsForName("TextSample");
  // A node's string value joins the text of all its descendants, with &amp; and CDATA resolved.
  EXPECT_EQ(texts(samples), "Café & th!|<Non>|");
  EXPECT_EQ(texts(root->elementsForName("x:Style")), "bold|");
  document = nullptr;  // the nodes keep their document alive
  auto first = as<NSXMLNode>(samples->firstObject());
  EXPECT_EQ(first->attributeForName("x:size")->utf8(), "2");
  // The three children are text, the b element and text. The &amp; doesn't split the first text
  // into several nodes.
  EXPECT_EQ(texts(first->children()), "Café & |th|!|");
}

TEST(XML, CanBeSearchedByPaths) {
  auto document = read(captions);
  struct Case {
    const char *path, *found;
  };
  // The samples' namespace declaration exists as a node in XPath, but the last search must leave
  // such nodes out of its result.
  for (auto& c : {Case{"//TextSample/@sampleTime", "00:00:01.000|00:00:02.500|"},
                  {"/TextStream/TextSample[@x:size]/b", "th|"},
                  {"//x:Style", "bold|"},
                  {"//none", ""},
                  {"//namespace::*", ""}})
    EXPECT_EQ(texts(document->nodesForXPath(c.path)), c.found) << c.path;
  auto sample = as<NSXMLNode>(document->nodesForXPath("//TextSample")->firstObject());
  // A relative path starts from the node that is asked, here the first sample.
  EXPECT_EQ(texts(sample->nodesForXPath("b")), "th|");
  // The prefix y is undeclared, and count(//b) is valid XPath but yields a number instead of
  // nodes.
  for (auto path : {"//", "//y:Style", "count(//b)", "", "]"}) {
    // A new variable for each path keeps an earlier error from satisfying the check.
    Ref<NSError> error;
    EXPECT_FALSE(document->nodesForXPath(path, &error)) << path;
    EXPECT_TRUE(error) << path;
  }
}

TEST(XML, IsWrittenInUTF8) {
  // The single byte E9 is written as two bytes of UTF-8, and the declaration is changed to match.
  // The &lt; has to stay escaped.
  EXPECT_EQ(read("<?xml version='1.0' encoding='iso-8859-1'?><a b='\xE9'>\xE9&lt;</a>")->XMLData()->string(),
            "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<a b=\"é\">é&lt;</a>\n");
}

TEST(XML, FromAStringIgnoresTheDeclaredEncoding) {
  // The string is already decoded. Obeying the declaration would turn the two UTF-8 bytes of é
  // into two characters.
  auto document = NSXMLDocument::documentWithXMLString("<?xml version='1.0' encoding='iso-8859-1'?><a>é</a>");
  EXPECT_EQ(document->rootElement()->stringValue()->utf8(), "é");
  EXPECT_EQ(document->XMLData()->string(), "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<a>é</a>\n");
}

TEST(XML, ThatIsNotWellFormedReportsTheLine) {
  // Without a declaration the text counts as UTF-8, in which the byte FF never occurs.
  for (std::string text : {"", "text", "<a>", "<a>\n<b></a>", "<a/><b/>", "<a b=1/>", "{}", "<a>\xFF</a>"}) {
    Ref<NSError> error;
    EXPECT_FALSE(read(text, &error)) << text;
    EXPECT_TRUE(error->localizedDescription()->length()) << text;
  }
  Ref<NSError> error;
  read("<a>\n<b></a>", &error);
  // The mismatch shows at </a> in the second line, where b is still open.
  EXPECT_TRUE(error->localizedDescription()->utf8().find("line 2") != std::string::npos);
}

TEST(XML, IsNotReadBeyondItsFirstError) {
  std::string comment = "<a><!--";
  // Two hyphens aren't allowed inside a comment, so this makes 200,000 errors, of which only the
  // first may cost time.
  for (int i = 0; i < 200'000; ++i) comment += "--a";
  auto start = clock();
  Ref<NSError> error;
  EXPECT_FALSE(read(comment + "--></a>", &error));
  EXPECT_TRUE(error->localizedDescription()->containsString("line 1"));
  EXPECT_LT(clock() - start, CLOCKS_PER_SEC) << "reading on would take quadratic time";
}

TEST(XML, NeverLoadsExternalFiles) {
  Folder folder;
  // The file defines the entity e. If it were loaded, the text below would contain SECRET.
  auto outside = folder.write("outside", "<!ENTITY e 'SECRET'>")->utf8();
  for (auto& type : {"SYSTEM '" + outside + "'", "PUBLIC 'x' 'file://" + outside + "'"}) {
    auto document = read("<!DOCTYPE a " + type + "><a b='x'>text&e;</a>");
    EXPECT_EQ(document->rootElement()->stringValue()->utf8(), "text") << type;
  }
}

TEST(XML, WithEntitiesOrDefaultAttributesIsRejected) {
  // These cover nested, external, parameter and unparsed entities as well as default attribute
  // values. A DOCTYPE that only declares an element is still accepted below.
  for (std::string declared :
       {"<!ENTITY a 'ha'><!ENTITY b '&a;&a;&a;'>", "<!ENTITY b SYSTEM '/etc/hostname'>", "<!ENTITY % b 'x'>",
        "<!ENTITY b SYSTEM 'x' NDATA y>", "<!ATTLIST a b CDATA 'long'>", "<!ATTLIST a b (x|y) 'x'>"}) {
    Ref<NSError> error;
    EXPECT_FALSE(read("<!DOCTYPE a [" + declared + "]><a>&b;</a>", &error)) << declared;
    EXPECT_TRUE(error) << declared;
  }
  EXPECT_TRUE(read("<!DOCTYPE a [<!ELEMENT a ANY>]><a/>"));

  std::string attributes;
  // Each value is a >, which is legal inside quotes, so a tag can't be taken to end at the first
  // one.
  for (int i = 0; i < 100'000; ++i) attributes += " a" + std::to_string(i) + "='>'";
  // The documents are well-formed and fail only for their number of attributes. The quotes and
  // brackets in the comments, instructions and CDATA belong to no tag and must not hide the
  // attributes that follow.
  for (auto before : {"<!-- ' -->", "<!--> <b ' -->", "<?b '?>", "<!DOCTYPE b [<!-- ' -->]>"})
    EXPECT_FALSE(read(before + ("<b><![CDATA[<]]><a" + attributes) + "/></b>")) << before;
  EXPECT_FALSE(
      NSPropertyListSerialization::propertyListWithData(make<NSData>("<plist" + attributes + "><true/></plist>")));
  // Between tags the same characters are plain text, so they don't count as attributes.
  EXPECT_TRUE(read("<a>" + attributes + "</a>"));
}

}  // namespace
