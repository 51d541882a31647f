// Loads a single file that uses every feature of the format.
#include <gtest/gtest.h>

#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"

namespace {

// Most results depend on several rules at once, so a change to one rule can show up here in an
// entry that seems unrelated.
TEST(TheWholeFormat, IsLoadedCorrectly) {
  TreeFolder folder;
  folder.write("colors.style", "{ 'Colors': { 'accent': 'red' }, 'margin': 1 }");
  auto file = folder.write("main.style", R"(
    // The colours of all screens.
    {
      '@import' : [ 'colors' ],
      'margin' : 8,  /* replaces the imported one */
      'Fonts' : { 'big' : { 'size' : 20 } },
      'style' : { 'rounded' : true },

      'Base' : {
        'title' : { 'color' : 'Colors.accent', 'lines' : 1 },
        'buttons' : [ { 'x' : 1 }, { 'x' : 2 } ],
        'sizes' : [ 1, 2 ]
      },
      'Screen' : {
        '@inherits' : [ 'Base' ],
        'title' : { 'font' : 'Fonts.big', 'lines' : 2 },
        'buttons' : [ { 'x' : 0 } ],
        '@iPad' : { 'width' : 768 },
        '@iPhone' : { 'width' : 320 },
        '@ios >= 7.0' : { 'flat' : true },
        '@ios < 7.0' : { 'flat' : false }
      },
      'UILabel[ tag = 3 ], UIButton' : { 'alpha' : 0.5 },
      'Panel' : { 'style' : 'side' }
    } what follows does not count)");

  // Collects messages from the start of the load; a name that can't be resolved or a file that
  // isn't found would leave a line here.
  Log log;
  auto tree = make<QWCascadingTree>(file);
  EXPECT_TRUE(log.lines.empty());
  // Dictionaries are merged by key and lists by position: 'title' keeps its own 'lines' and
  // inherits 'color', and only the second button comes from 'Base'. The selector with a comma
  // becomes two entries. In 'Panel', the text 'side' moves to 'name' to make room for the entries
  // of the top 'style'.
  EXPECT_EQ(json(tree->tree()),
            "{'Colors':{'accent':'red'},'margin':8,'Fonts':{'big':{'size':20}},'style':{'rounded':true},"
            "'Base':{'title':{'color':'red','lines':1},'buttons':[{'x':1},{'x':2}],'sizes':[1,2]},"
            "'Screen':{'title':{'font':{'size':20},'lines':2,'color':'red'},'buttons':[{'x':0},{'x':2}],"
            "'width':768,'flat':true,'sizes':[1,2]},"
            "'UILabel[tag=`3`]':{'alpha':0.5},'UIButton':{'alpha':0.5},'Panel':{'name':'side','rounded':true}}");
}

}  // namespace
