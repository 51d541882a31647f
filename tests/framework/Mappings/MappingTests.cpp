/*
 * Checks how values parsed from JSON are turned into films and people by definitions, which are
 * written as JSON too. The first tests hand a definition straight to a film through expectFilms,
 * which compares a summary of the film and a string of failure codes. Later tests load definitions
 * from files, or build them in code, and look them up by names such as '$Film'. These names are
 * shared by the whole program, so a test that adds some clears them before it ends. Failures
 * gather in the error that the caller passes in, while mapping goes on with the remaining
 * properties.
 */
#include <gtest/gtest.h>

#include <thread>

#include "framework/Classes/Foundation/Public/Document/ModelObjectRegistry.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWAggregateError.h"
#include "framework/Classes/Mappings/NSObject+QWMapping2.h"
#include "framework/Classes/Mappings/QWMappingContext.h"
#include "framework/Classes/Mappings/QWMappingManager.h"
#include "tests/Log.h"
#include "tests/framework/Foundation/CascadingTree/Trees.h"
#include "tests/framework/Mappings/Films.h"

namespace {

// Parses JSON in which ' stands for ".
Object parsed(std::string json) {
  // Every apostrophe is replaced, so no text in these tests can contain one itself.
  std::replace(json.begin(), json.end(), '\'', '"');
  return NSJSONSerialization::JSONObjectWithData(make<NSData>(json));
}
// The JSON must have a dictionary at its top level, since a definition is one.
MutableDictionary definition(const std::string& json) { return as<NSMutableDictionary>(parsed(json)); }

// Joins the codes of all failures in their order and without separators: two failures with the
// codes 8 and 3 give "83". Without an error the result is empty, so a case expects "" where
// mapping succeeds.
std::string codes(const Ref<NSError>& error) {
  std::string all;
  if (error)
    for (auto& failure : as<NSArray>(error->userInfo()[QWErrorsKey]))
      all += as<NSNumber>(as<NSDictionary>(failure)[QWErrorCodeKey])->stringValue()->utf8();
  return all;
}
// Needs an error with at least one failure, because unlike codes it doesn't check for null.
std::string firstMessage(const Ref<NSError>& error) {
  auto failures = as<NSArray>(error->userInfo()[QWErrorsKey]);
  return as<NSString>(as<NSDictionary>(failures[0])[QWErrorDetailsKey])->utf8();
}

// The mappings and the value are JSON with apostrophes. The film is the expected summary, and the
// errors are the expected result of codes.
struct Case {
  const char *mappings, *value, *film, *errors;
};
// Gives each case a film and an error of its own, so that no case sees values or failures of the
// one before.
void expectFilms(std::initializer_list<Case> cases) {
  for (auto& c : cases) {
    auto film = make<MappedFilm>();
    // A title that no mapping has set shows up as "Old" in the summary. This tells a property that
    // was left alone from one that was emptied.
    film->setTitle("Old");
    Ref<NSError> error;
    bool isMapped = setupWithObjectWithMappingsError(film, parsed(c.value), definition(c.mappings), &error);
    EXPECT_EQ(summary(film), c.film) << c.mappings << c.value;
    EXPECT_EQ(codes(error), c.errors) << c.mappings << c.value;
    // The result is true exactly if there is no error. A film can still be partly filled when it
    // is false.
    EXPECT_EQ(isMapped, !error) << c.mappings;
  }
}

// A key path is given as a plain text or as the '@keyPath' of a dictionary. On a list it collects
// the value of each element, so 'cast.name' gives Bo,Cy. Keys with @ at the top level aren't taken
// for properties, and the number 7 in place of a key path is passed over without a failure. A path
// that leads into a text gives code 3, even 'length'. In the last case the unknown property 'none'
// gives code 4, but the year is still set to 1.
TEST(Mapping, FindsEachValueByItsKeyPath) {
  expectFilms({{"{'title':'name','year':'when.year'}", "{'name':'Alba','when':{'year':'1960'}}", "Alba 1960", ""},
               {"{'title':{'@keyPath':'name'},'isFree':'free'}", "{'name':'Alba','free':'yes'}", "Alba free", ""},
               {"{'director.name':'by','director':{'@keyPath':'none','@optional':1}}", "{'by':'Anna'}", "Old", "4"},
               {"{'tags':'cast.name'}", "{'cast':[{'name':'Bo'},{'name':'Cy'}]}", "Old tagged Bo,Cy", ""},
               {"{'poster':'url'}", "{'url':'http://a.b/c'}", "Old at http://a.b/c", ""},
               {"{'@class':'X','@keyPath':'a','@inherits':[],'year':7,'title':'a'}", "{'a':'b'}", "b", ""},
               {"{'title':'name.first'}", "{'name':'Alba'}", "Old", "3"},
               {"{'title':'length'}", "'a text where a film was expected'", "Old", "3"},
               {"{'none':'name','year':'year'}", "{'name':'Alba','year':1}", "Old 1", "4"}});
}

// A null counts as missing, just like an absent key, and gives code 3 unless '@optional' is set.
// The default value needs '@optional' too: the last case has a default but keeps "Old" and fails.
// Defaults are converted like other values, so the number 7 becomes the title "7".
TEST(Mapping, ReportsMissingValuesUnlessTheyAreOptional) {
  expectFilms({{"{'title':'name','year':'year'}", "{'name':null,'year':1960}", "Old 1960", "3"},
               {"{'title':{'@keyPath':'name','@optional':'yes'}}", "{'name':null}", "Old", ""},
               {"{'title':{'@keyPath':'name','@optional':true,'@defaultValue':7}}", "{}", "7", ""},
               {"{'title':{'@keyPath':'name','@defaultValue':'New'}}", "{}", "Old", "3"}});
  Ref<NSError> error;
  // The message quotes the key path of the definition and the whole source value, so a failure can
  // be traced without a debugger.
  setupWithObjectWithMappingsError(make<MappedFilm>(), parsed("{'a':1}"), definition("{'title':'b.c'}"), &error);
  EXPECT_EQ(firstMessage(error), "Missing requiered value with keyPath : 'b.c' in source value : {a = 1}");
  // Failures are added to an error that already exists. Without this line firstMessage would
  // return the message about 'b.c' again.
  error = nullptr;
  setupWithObjectWithMappingsError(make<MappedFilm>(), parsed("{'a':1}"), definition("{'titel':'a'}"), &error);
  // A result of 0 from rfind means that the message starts with this text. What follows, the
  // description of the film, isn't compared.
  EXPECT_EQ(firstMessage(error).rfind("Trying to access to a property that doesn't exist : 'titel' of ", 0), 0u);
}

// A long list of bad records must not produce an equally long error. None of the 5000 dictionaries
// has the required 't', so there are 5000 failures, but reporting ends after 1000. The objects
// themselves are all returned.
TEST(Mapping, LimitsTheNumberOfReportedFailures) {
  auto invalid = make<NSMutableArray>();
  for (int i = 0; i < 5000; ++i) invalid->addObject(make<NSDictionary>());
  Ref<NSError> error;
  auto context = make<QWMappingContext>(definition("{'title':'t'}"), nullptr);
  EXPECT_EQ(context->objectsFromValueOfClassError(invalid, &MappedFilm::theClass(), &error)->count(), 5000u);
  EXPECT_EQ(codes(error), std::string(1000, '3'));
}

// The transformer is a method that is found by the names of its class and selector. Its text
// "1960" still fits the int year. For an empty text 'shout:error:' leads to a missing value, so
// code 3 or the default follows, depending on '@optional'. '@transformUserData' is handed to the
// selector with the additional argument. A transformer that refuses a value causes two failures,
// first 8 and then 3, because the required title is missing as well.
TEST(Mapping, TransformsValues) {
  expectFilms({{"{'title':{'@keyPath':'n','@transformClass':'MappedFilm','@transformSelector':'shout:error:'}}",
                "{'n':'a'}", "A", ""},
               {"{'year':{'@keyPath':'n','@transformClass':'MappedFilm','@transformSelector':'shout:error:'}}",
                "{'n':'1960'}", "Old 1960", ""},
               {"{'title':{'@keyPath':'n','@transformClass':'MappedFilm','@transformSelector':'shout:error:'}}",
                "{'n':''}", "Old", "3"},
               {"{'title':{'@keyPath':'n','@transformClass':'MappedFilm','@transformSelector':'shout:error:',"
                "'@optional':1,'@defaultValue':'New'}}",
                "{'n':''}", "New", ""},
               {"{'title':{'@keyPath':'n','@transformClass':'MappedFilm','@transformSelector':'decorate:with:error:',"
                "'@transformUserData':'*'}}",
                "{'n':'a'}", "*a*", ""},
               {"{'title':{'@keyPath':'n','@transformClass':'MappedFilm','@transformSelector':'refuse:error:'}}",
                "{'n':'a'}", "Old", "83"},
               {"{'title':{'@keyPath':'n','@transformSelector':'none:error:'}}", "{'n':'a'}", "Old", "3"}});
  // In the first test the text of 'url' became the poster's URL. Here the text comes from a
  // transformer, so the poster stays empty. That is no failure with a code, just a message in the
  // log.
  Log log;  // objects that a transformer returns aren't converted again
  expectFilms({{"{'poster':{'@keyPath':'n','@transformClass':'MappedFilm','@transformSelector':'shout:error:'}}",
                "{'n':'7'}", "Old", ""}});
  EXPECT_TRUE(log.has("MappedFilm.poster does not take NSString"));
}

// An '!' in a summary marks a MappedDirector. Without '@class' the object gets the class that the
// property declares. The class can be named next to '@mappings' or inside them, and the inner one
// helps where the outer one doesn't exist; if none is found, code 2 follows. Without '@keyPath'
// the inner object is mapped from the same value as the film. Elements of a list that lack a name
// keep their places as '?', with one failure each, if the definition describes them with
// '@object'.
TEST(Mapping, CreatesInnerObjects) {
  expectFilms({{"{'director':{'@keyPath':'by','@object':{'@mappings':{'name':'n'}}}}", "{'by':{'n':'Anna'}}",
                "Old by Anna", ""},
               {"{'director':{'@keyPath':'by','@object':{'@class':'MappedDirector','@mappings':{'name':'n'}}}}",
                "{'by':{'n':'Anna'}}", "Old by Anna!", ""},
               {"{'director':{'@object':{'@mappings':{'@class':'MappedDirector','name':'by'}}}}", "{'by':'Anna'}",
                "Old by Anna!", ""},
               {"{'director':{'@keyPath':'by','MappedPerson':{'name':'n'}}}", "{'by':{'n':'Anna'}}", "Old by Anna", ""},
               {"{'director':{'@keyPath':'by','@object':{'@class':'None','@mappings':{'name':'n'}}}}",
                "{'by':{'n':'Anna'}}", "Old", "2"},
               {"{'director':{'@keyPath':'by','@object':{'@class':'None','@mappings':{'@class':'MappedDirector',"
                "'name':'n'}}}}",
                "{'by':{'n':'Anna'}}", "Old by Anna!", ""},
               {"{'director':{'@keyPath':'by','@object':{'@mappings':{'name':'n'}}}}", "{'by':[]}", "Old", "3"},
               {"{'actors':{'@keyPath':'cast','@object':{'@mappings':{'name':'n'}}}}", "{'cast':[{'n':'Bo'},{},7]}",
                "Old with Bo,?,?", "33"},
               {"{'actors':'cast'}", "{'cast':[{'name':'Bo'},'Cy',null]}", "Old with Bo", "3"},
               {"{'actors':'cast'}", "{'cast':'Bo'}", "Old", ""}});
}

// New elements go behind the present ones by default. '@insertContentAtBegin' puts them in front
// but keeps their own order, so a and b before x give a,b,x and not b,a,x.
TEST(Mapping, AddsElementsAtTheDeclaredPosition) {
  struct Case {
    const char *options, *tags;
  };
  for (auto& c : {Case{"", "x,a,b"}, {",'@insertContentAtBegin':'yes'", "a,b,x"}, {",'@clearContent':1", "a,b"}}) {
    auto film = make<MappedFilm>();
    auto mappings = definition("{'tags':{'@keyPath':'t'" + std::string(c.options) + "}}");
    // The list must be mutable, because the mapping adds to the film's own list instead of
    // assigning a new one.
    film->setTags(make<NSMutableArray>(std::vector<Object>{"x"}));
    Ref<NSError> error;
    EXPECT_TRUE(setupWithObjectWithMappingsError(film, parsed("{'t':['a','b']}"), mappings, &error));
    EXPECT_EQ(film->tags()->componentsJoinedByString(",")->utf8(), c.tags);
  }
  // Unlike the list above, the one from arrayOf can't take elements, so mapping fails with code 4
  // and leaves it as it was.
  auto film = make<MappedFilm>();
  film->setTags(arrayOf("x"));
  Ref<NSError> error;
  EXPECT_FALSE(setupWithObjectWithMappingsError(film, parsed("{'t':['a']}"), definition("{'tags':'t'}"), &error));
  // A missing list isn't created either. A new film has one, which is why it has to be removed
  // first.
  film->setActors(nullptr);
  EXPECT_FALSE(setupWithObjectWithMappingsError(film, parsed("{'t':['a']}"), definition("{'actors':'t'}"), &error));
  // Both calls were given the same error, so it holds one failure from each.
  EXPECT_EQ(codes(error), "44");
  EXPECT_TRUE(equal(film->tags(), arrayOf("x")));
}

// An inner object that the film already has is filled in place rather than replaced. Others who
// hold a reference to anna therefore see the new name.
TEST(Mapping, FillsAnExistingObject) {
  auto film = make<MappedFilm>();
  auto anna = make<MappedPerson>();
  film->setDirector(anna);
  Ref<NSError> error;
  auto mappings = definition("{'director':{'@keyPath':'by','@object':{'@mappings':{'name':'n'}}}}");
  setupWithObjectWithMappingsError(film, parsed("{'by':{'n':'Anna'}}"), mappings, &error);
  // This compares references: a new person with the same name wouldn't do.
  EXPECT_TRUE(film->director() == anna && equal(anna->name(), "Anna"));
}

// Reads a definition backwards, to turn objects into JSON again. The keys still name properties of
// the film and the key paths still name places in the JSON, but now the film is the source: title
// "Alba" is stored under 'name'.
TEST(Mapping, CanBeReversed) {
  auto film = make<MappedFilm>();
  film->setTitle("Alba");
  film->setYear(1960);
  auto mappings = definition("{'title':'name','year':{'@keyPath':'when'}}");
  Ref<NSError> error;
  auto values = make<NSMutableDictionary>();
  // The dictionary to fill comes first and the film second. The argument true asks for the reverse
  // direction.
  EXPECT_TRUE(setupWithObjectWithMappingsReversedError(values, film, mappings, true, &error));
  EXPECT_EQ(json(values), "{'name':'Alba','when':1960}");
  auto context = make<QWMappingContext>(mappings, nullptr);
  // For a list the class of the results must be given, here a dictionary for each film.
  auto all =
      context->objectsFromValueOfClassReversedError(arrayOf(film), &NSMutableDictionary::theClass(), true, &error);
  EXPECT_EQ(json(all), "[{'name':'Alba','when':1960}]");
}

// Values come from servers, so what they say about classes and identities has limits. A class is
// accepted where it fits the property: the actor becomes a MappedDirector, but a MappedFilm can't
// be the director, who stays null.
TEST(Mapping, DoesNotLetResponsesChooseClassesOrObjects) {
  auto registered = make<MappedPerson>();
  // The response below names this identifier too. If it were looked up, the response could
  // overwrite an object that is in use elsewhere.
  registerObjectWithUniqueId(registered, "7");
  Ref<NSError> error;
  auto film = make<MappedFilm>();
  auto value = parsed(
      "{'by':{'@class':'MappedFilm','name':'Anna'},"
      "'cast':[{'@class':'MappedDirector','uniqueId':'7','name':'Bo','note':{'@class':'MappedFilm','title':'x'}}]}");
  setupWithObjectWithMappingsError(film, value, definition("{'director':'by','actors':'cast'}"), &error);
  EXPECT_FALSE(film->director());
  auto bo = as<MappedPerson>(film->actors()->objectAtIndex(0));
  EXPECT_EQ(summary(bo), "Bo!");
  // The actor is a new object without the identifier, and the registered person still has no name.
  EXPECT_FALSE(bo == registered || bo->uniqueId() || registered->name());
  // A dictionary for a property without a declared class stays plain data, with '@class' as an
  // ordinary key.
  EXPECT_EQ(json(bo->note()), "{'@class':'MappedFilm','title':'x'}");
}

// ---- finding definitions by name

TEST(MappingContext, FindsDefinitionsInFiles) {
  // Has to exist before the files are loaded, as loading finds them by name, without a path or an
  // ending.
  TreeFolder folder;
  folder.write("people.mappings", "{'$Person':{'@class':'MappedPerson','name':'n'}}");
  folder.write("films.mappings",
               "{'@import':['people'],'$Film':{'@class':'MappedFilm','title':'t',"
               "'director':{'@keyPath':'by','@optional':true,'@object':{'@mappings':'$Person'}},"
               "'actors':{'@keyPath':'cast','@optional':true,'@object':{'@mappings':'$Person'}}},"
               "'$Short':{'@inherits':['$Film'],'year':'y'}}");
  // Loads people.mappings as well, through '@import'. '$Film' couldn't find '$Person' otherwise.
  QWMappingContext::loadContentOfFileNamed("films");
  Ref<NSError> error;
  auto films = QWMappingContext::contextWithIdentifier("$Film")->objectsFromValueError(
      parsed("[{'t':'Alba','by':{'n':'Anna'}},{'t':'Notte','cast':[{'n':'Bo'}]}]"), &error);
  EXPECT_EQ(summary(as<MappedFilm>(films[0])) + "; " + summary(as<MappedFilm>(films[1])),
            "Alba by Anna; Notte with Bo");
  // '$Short' takes the title and the class from '$Film' and adds the year. The inherited director
  // and actors are optional, so their absence is no failure.
  auto film =
      QWMappingContext::contextWithIdentifier("$Short")->objectFromValueError(parsed("{'t':'A','y':5}"), &error);
  EXPECT_EQ(summary(as<MappedFilm>(film)), "A 5");
  EXPECT_FALSE(error);

  // Changes of a loaded definition apply to all its users.
  QWMappingContext::contextWithIdentifier("$Person")->setKeyPathFromKeyPath("name", "nickname");
  // The value has no 'n', so this succeeds only if the change has reached the definition that is
  // stored under '$Person'.
  auto anna = initWithObjectWithMappingsIdentifierError(MappedPerson::theClass(), parsed("{'nickname':'Anna'}"),
                                                        "$Person", &error);
  EXPECT_EQ(summary(as<MappedPerson>(anna)), "Anna");
  // Later tests load other definitions under the same names.
  for (auto name : {"$Film", "$Person", "$Short"}) QWMappingContext::clearMappingsContextWithIdentifier(name);
  // An unknown name gives an empty context rather than null.
  EXPECT_TRUE(QWMappingContext::contextWithIdentifier("$Film")->isEmpty());
}

// A name that isn't known is compared with similar ones, and the log suggests the one that was
// probably meant.
TEST(MappingContext, ReportsMisspeltNames) {
  TreeFolder folder;
  folder.write("typos.mappings",
               "{'$Person':{'@class':'MappedPersn','name':'n'},'$Film':{'@class':'MappedFilm','title':{'@keypath':'t'},"
               "'director':{'@keyPath':'by','@object':{'@mappings':'$Persom'}}}}");
  QWMappingContext::loadContentOfFileNamed("typos");
  // Starts after the file was loaded: the hints are expected when a definition is used.
  Log log;
  Ref<NSError> error;
  QWMappingContext::contextWithIdentifier("$Film")->objectFromValueError(parsed("{'t':'Alba','by':{'n':'A'}}"), &error);
  EXPECT_TRUE(log.has("'@keypath' isn't an option of a mapping. Is '@keyPath' meant?"));
  EXPECT_TRUE(log.has("'$Persom' names no mapping. Is '$Person' meant?"));
  // '$Person' has to be mapped on its own. The film refers to '$Persom', so it never gets to the
  // misspelt class.
  QWMappingContext::contextWithIdentifier("$Person")->objectFromValueError(parsed("{'n':'A'}"), &error);
  EXPECT_TRUE(log.has("'MappedPersn' names no class. Is 'MappedPerson' meant?"));
  for (auto name : {"$Film", "$Person"}) QWMappingContext::clearMappingsContextWithIdentifier(name);
}

// In these definitions the key paths equal names of neighbouring or outer keys. They must remain
// texts and not be replaced by what those keys hold. 'name':'note' and 'note':'name' would
// otherwise refer to each other, and 'title':'year' would receive the dictionary that describes
// the year.
TEST(MappingContext, UsesTextsInFilesAsKeyPaths) {
  TreeFolder folder;
  folder.write("texts.mappings",
               "{'$Person':{'@class':'MappedPerson','name':'note','note':'name'},"
               "'$Film':{'@class':'MappedFilm','title':'year','year':{'@keyPath':'y'},'tags':'title',"
               "'director':{'@keyPath':'by','@object':{'@mappings':{'name':'title'}}}}}");
  QWMappingContext::loadContentOfFileNamed("texts");
  Ref<NSError> error;
  // Both calls share one error, so the check at the end covers them together.
  auto mapped = [&](const char* name, const char* value) {
    return QWMappingContext::contextWithIdentifier(name)->objectFromValueError(parsed(value), &error);
  };
  auto person = as<MappedPerson>(mapped("$Person", "{'name':'Anna','note':'Bo'}"));
  EXPECT_TRUE(equal(person->name(), "Bo") && equal(person->note(), "Anna"));
  auto film = mapped("$Film", "{'year':'Alba','y':1960,'title':['a'],'by':{'title':'Cy'}}");
  EXPECT_EQ(summary(as<MappedFilm>(film)), "Alba 1960 by Cy tagged a");
  EXPECT_FALSE(error);
  for (auto name : {"$Film", "$Person"}) QWMappingContext::clearMappingsContextWithIdentifier(name);
}

// A default that is a dictionary or a list is copied for each record, with its inner lists. If
// records shared it, the "c" that is added to the first note would turn up in the second.
TEST(MappingContext, GivesEachRecordItsOwnDefaults) {
  TreeFolder folder;
  folder.write(
      "defaults.mappings",
      "{'$Noted':{'@class':'MappedPerson','note':{'@optional':true,'@keyPath':'n','@defaultValue':{'a':['b']}}}}");
  QWMappingContext::loadContentOfFileNamed("defaults");
  Ref<NSError> error;
  auto note = [&] {
    auto context = QWMappingContext::contextWithIdentifier("$Noted");
    return as<NSMutableDictionary>(as<MappedPerson>(context->objectFromValueError(parsed("{}"), &error))->note());
  };
  auto first = note();
  as<NSMutableArray>(first["a"])->addObject("c");
  EXPECT_EQ(note()->description()->utf8(), "{a = (b)}");
  EXPECT_EQ(first->count(), 1u);  // doesn't contain nodes of the file's tree
  QWMappingContext::clearMappingsContextWithIdentifier("$Noted");
}

// Neither inner object has a '@keyPath', so both are mapped from the value of the outer film.
// '$Circle' would therefore meet {'t':'Alba'} again without end. The repetition is noticed,
// reported once with code 1 and left out, while the title is set as usual.
TEST(MappingContext, ReportsCircularDefinitions) {
  TreeFolder folder;
  folder.write("circles.mappings",
               "{'$Circle':{'@class':'MappedFilm','title':'t','director':{'@object':{'@class':'MappedDirector',"
               "'@mappings':{'note':{'@object':{'@class':'MappedFilm','@mappings':'$Circle'}}}}}}}");
  QWMappingContext::loadContentOfFileNamed("circles");
  Ref<NSError> error;
  auto film = QWMappingContext::contextWithIdentifier("$Circle")->objectFromValueError(parsed("{'t':'Alba'}"), &error);
  EXPECT_TRUE(equal(as<MappedFilm>(film)->title(), "Alba"));
  EXPECT_EQ(codes(error), "1");
  EXPECT_EQ(firstMessage(error),
            "'note' maps a value with the definition '$Circle', which is already being applied to this value");
  QWMappingContext::clearMappingsContextWithIdentifier("$Circle");
}

// Nothing uses the definitions between loading and the start of the threads, so whatever is
// prepared at their first use happens on four threads at once. The source values are shared as
// well.
TEST(MappingContext, MapsOnSeveralThreadsAtOnce) {
  TreeFolder folder;
  folder.write("shared.mappings",
               "{'$Film':{'@class':'MappedFilm','title':'t','year':'y','poster':'p','tags':'tags',"
               "'actors':{'@keyPath':'cast','@object':{'@mappings':'$Person'}}},"
               "'$Person':{'@class':'MappedDirector','name':'n'}}");
  QWMappingContext::loadContentOfFileNamed("shared");
  auto films = make<NSMutableArray>();
  for (int i = 0; i < 50; ++i)
    films->addObject(parsed("{'t':'Alba','y':'1960','p':'http://a.b/c','tags':['x'],'cast':[{'n':'Bo'},{'n':'Cy'}]}"));
  // Counts the films that came out right: 4 threads with 50 films each make 200. The comparison
  // adds 1 or 0, and the counter is atomic because all threads add to it.
  std::atomic<int> mapped = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 4; ++i)
    threads.emplace_back([&] {
      // Each thread needs its own error, since failures are added to it.
      Ref<NSError> error;
      for (auto& film : QWMappingContext::contextWithIdentifier("$Film")->objectsFromValueError(films, &error))
        mapped += summary(as<MappedFilm>(film)) == "Alba 1960 at http://a.b/c tagged x with Bo!,Cy!";
    });
  // The threads refer to local variables, so they must end before the count is read and the test
  // returns.
  for (auto& thread : threads) thread.join();
  EXPECT_EQ(mapped, 200);
  for (auto name : {"$Film", "$Person"}) QWMappingContext::clearMappingsContextWithIdentifier(name);
}

// The context has no class of its own at first, so the class is passed with the call or missing on
// purpose.
TEST(MappingContext, AcceptsListsAndDictionaries) {
  auto context = make<QWMappingContext>(definition("{'title':'t'}"), "films");
  auto& film = MappedFilm::theClass();
  Ref<NSError> error;
  // A dictionary isn't accepted as a list, nor a list as a single object; both calls return null
  // with code 1. A list whose elements have no class gives an empty list and code 2. One error
  // gathers all three.
  EXPECT_FALSE(context->objectsFromValueError(parsed("{}"), &error));
  EXPECT_FALSE(context->objectFromValueOfClassError(parsed("[]"), film, &error));
  EXPECT_EQ(context->objectsFromValueError(parsed("[{}]"), &error)->count(), 0u);
  EXPECT_EQ(codes(error), "112");
  error = nullptr;
  // Other collections are accepted in place of an NSArray.
  auto collection = make<QWArrayCollection>(as<NSArray>(parsed("[{'t':'Alba'}]")));
  EXPECT_EQ(summary(as<MappedFilm>(context->objectsFromValueOfClassError(collection, &film, &error)[0])), "Alba");
  EXPECT_EQ(summary(as<MappedFilm>(context->objectFromValueOfClassError(parsed("{'t':'A'}"), film, &error))), "A");
  // For a single empty dictionary the missing class is no failure: the result is null and the
  // error stays empty.
  EXPECT_FALSE(context->objectFromValueError(parsed("{}"), &error) || error);
  context->setObjectClass(film);
  EXPECT_EQ(context->objectsFromValueError(parsed("[]"), &error)->count(), 0u);
  EXPECT_TRUE(context->objectFromValueError(parsed("{'t':'A'}"), &error));
  EXPECT_FALSE(error);
}

// Builds in code what the other tests write as JSON.
TEST(MappingContext, BuildsDefinitions) {
  auto context = make<QWMappingContext>();
  auto director = make<QWMappingContext>();
  director->setKeyPathFromKeyPath("name", "n");
  // Stores the definition under a name, so that the film's definition can refer to it below.
  QWMappingManager::defaultManager()->addDictionaryForKey(director->dictionary(), "$Built");
  context->setObjectClass(MappedFilm::theClass());
  context->setKeyPathFromKeyPath("title", "name");
  // Replaces the key path set just before. The value has no 'name', so a remaining first entry
  // would cause a failure.
  context->setKeyPathFromKeyPathTransformBlock("title", "t", [](auto& value) { return format("%@!", value); });
  context->setKeyPathFromKeyPathOptional("year", "y", true);
  context->setKeyPathFromKeyPathObjectClassWithMappingsContextIdentifier("director", "by", MappedDirector::theClass(),
                                                                         "$Built");
  Ref<NSError> error;
  auto film = context->objectFromValueError(parsed("{'t':'Alba','by':{'n':'Anna'}}"), &error);
  EXPECT_EQ(summary(as<MappedFilm>(film)), "Alba! by Anna!");
  EXPECT_FALSE(error);
  // The context hands out its own dictionary, so this changes the next mapping. The block takes no
  // user data: it still makes "Alba!", but code 5 is reported.
  as<NSMutableDictionary>(context->dictionary()["title"])->setObjectForKey("x", "@transformUserData");
  film = context->objectFromValueError(parsed("{'t':'Alba','by':{'n':'Anna'}}"), &error);
  EXPECT_EQ(summary(as<MappedFilm>(film)) + codes(error), "Alba! by Anna!5");
  QWMappingContext::clearMappingsContextWithIdentifier("$Built");
}

}  // namespace
