#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInjections.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"

IMPLEMENT(QWCascadingTree)

using Node = QWCascadingTreeDictionary;

void QWCascadingTree::init(const String& path) {
  init();
  loadContentOfFile(path);
}

// ---- loading

MutableDictionary QWCascadingTree::tree() const {
  std::lock_guard guard(lock_);
  return tree_;
}
void QWCascadingTree::setTree(const MutableDictionary& tree) {
  auto former = tree;  // goes when the lock is open again
  std::lock_guard guard(lock_);
  std::swap(tree_, former);
}
void QWCascadingTree::startLoading() {
  auto present = tree();
  nextRoot_ = present ? Node::copyForLoading(*present) : make<Node>();
}
void QWCascadingTree::finishLoading() {
  nextRoot_->finishLoading(Node::nodeFrom(tree()));
  setTree(std::exchange(nextRoot_, nullptr));
  variants_.reset();
}

bool QWCascadingTree::loadContentOfFile(const String& path) {
  if (!tree()) setTree(make<Node>());
  if (!isNotLoaded(path)) return false;
  bool isReady = !newNodes_ && containsObjectForKey(tree(), QWCascadingTreeEmpty);
  auto content = readNewFile(path);
  // The nodes of a tree that is ready stay what they are when nothing comes to it.
  if (!content && isReady) return variants_.reset(), false;

  startLoading();
  if (content) addContentOfFile(content, path);
  growth_.addNodesOfFile(std::exchange(newNodes_, 0));
  variants_->initAfterLoading(*nextRoot_);
  if (expandsShortForms()) variants_->makeAllTransformRecursively(*nextRoot_);
  QWCascadingTreeInheritance inheritance(growth_);
  inheritance.postInitAfterLoading(*nextRoot_);
  if (expandsShortForms())
    QWCascadingTreeInjections(*variants_, inheritance, growth_).makeAllInjectionsAfterLoading(*nextRoot_);
  finishLoading();
  return bool(content);
}
bool QWCascadingTree::appendContentOfFile(const String& path) {
  startLoading();
  bool isAdded = importContentOfFile(path);
  finishLoading();
  return isAdded;
}

// The name up to its first dot, and what stands behind it: "main", "style".
static std::pair<String, String> splitName(const String& path, const String& otherwise) {
  auto name = path->lastPathComponent()->utf8();
  auto dot = name.find('.');
  if (dot == name.npos) return {name, otherwise};
  return {name.substr(0, dot), name.substr(dot + 1)};
}

String QWCascadingTree::pathOfFileNamedOfType(const String& name, const String& type) {
  auto path = QWResourceManager::pathForResourceOfType(name, type);
  if (!path) NSLog("**** Reading error : there is no file '%@.%@'", name, type);
  return path;
}

// What the file holds; nothing, and a log line, when it can't be read or is no object.
static Ref<Node> read(const String& path, size_t& nodes, QWCascadingTreeVariants& variants) {
  Ref<NSError> error;
  auto data = NSData::dataWithContentsOfFile(path, &error);
  if (!data) {
    NSLog("**** Reading error : file '%@' can't be read : '%@'", path->lastPathComponent(),
          error->localizedDescription());
    return {};
  }
  auto makeNode = [&](HashedList&& entries) {
    ++nodes;
    auto node = make<Node>(std::move(entries));
    variants.inspectNode(*node);
    return node;
  };
  auto content = NSJSONSerialization::JSONObjectWithData(data, makeNode, &error);
  if (auto node = as<Node>(content)) return node;
  NSLog("**** Parsing error : invalid format in file '%@' at line : '%@' with error : '%@'", path->lastPathComponent(),
        content ? box(1) : error->userInfo()[NSJSONSerialization::lineKey],
        content ? "The top level is no object." : error->localizedDescription());
  return {};
}

bool QWCascadingTree::isNotLoaded(const String& path) const { return path && !loadedFiles_->containsObject(path); }
Dictionary QWCascadingTree::readNewFile(const String& path) {
  observeFile(path);
  loadedFiles_->addObject(path);
  if (!variants_) variants_ = std::make_shared<QWCascadingTreeVariants>(aliases(), transformers(), growth_);
  return read(path, newNodes_, *variants_);
}
void QWCascadingTree::addContentOfFile(const Dictionary& content, const String& path) {
  if (variants_->hasImports()) processImportsForDictionaryWithMainExtension(content, splitName(path, nullptr).second);
  for (auto& entry : content)
    if (textOf(entry.key) != QWCascadingTreeImport) nextRoot_->setObjectForKey(entry.value, entry.key);
}
bool QWCascadingTree::importContentOfFile(const String& path) {
  if (!isNotLoaded(path)) return false;
  auto content = readNewFile(path);
  if (content) addContentOfFile(content, path);
  return bool(content);
}

// Files are read into the top level, wherever the list of them stands.
void QWCascadingTree::processImportsForDictionaryWithMainExtension(const Dictionary& dictionary,
                                                                   const String& extension) {
  if (auto imports = as<NSArray>(dictionary->objectForKey(QWCascadingTreeImport)))
    for (auto& file : imports) {
      auto [name, type] = splitName(file->description(), extension);
      importContentOfFile(pathOfFileNamedOfType(name, type));
    }
  for (auto& entry : dictionary)
    if (auto object = Node::nodeFrom(entry.value)) processImportsForDictionaryWithMainExtension(object, extension);
}

// ---- loading again

void QWCascadingTree::observeFile(const String& path) {
  QWResourceManager::addObserverForPathObjectUsingBlock(path, this, [path](const Object& tree, const Object& moved) {
    as<QWCascadingTree>(tree)->fileHasChanged(path, as<NSString>(moved));
  });
}
void QWCascadingTree::fileHasChanged(const String& path, const String& newPath) {
  auto files = make<NSMutableSet>();  // in the same order
  for (auto& file : loadedFiles_) files->addObject(equal(file, path) ? newPath : file);
  loadedFiles_ = files;
  reloadAfterFileUpdate();
}
void QWCascadingTree::reloadAfterFileUpdate() {
  QWResourceManager::removeObserver(this);
  auto files = loadedFiles_->allObjects();
  loadedFiles_->removeAllObjects();
  growth_ = {};
  newNodes_ = 0;
  nextRoot_ = make<Node>();
  finishLoading();
  for (auto& file : files) loadContentOfFile(as<NSString>(file));
}
void QWCascadingTree::copyContentFrom(const QWCascadingTree& other) {
  QWResourceManager::removeObserver(this);
  setTree(other.tree());
  newNodes_ = other.newNodes_;
  growth_ = other.growth_;
  loadedFiles_ = other.loadedFiles_;
  for (auto& file : loadedFiles_) observeFile(as<NSString>(file));
}

// ---- lookups and entries

MutableDictionary QWCascadingTree::dictionaryForObjectPropertyName(const Object& object,
                                                                   const String& propertyName) const {
  auto root = tree();
  return root ? ::dictionaryForObjectPropertyName(root, object, propertyName) : MutableDictionary();
}
MutableDictionary QWCascadingTree::dictionaryForClass(Class& c) const {
  auto root = tree();
  return root ? ::dictionaryForClass(root, c) : MutableDictionary();
}
Object QWCascadingTree::dictionaryForKey(Key key) const {
  auto root = tree();
  return root ? root->objectForKey(key) : Object();
}

void QWCascadingTree::addDictionaryForKey(const MutableDictionary& dictionary, const String& key) {
  if (!tree()) setTree(make<Node>());
  auto root = tree();
  if (root->objectForKey(key)) assertionFailure(format("tree already contains an object for key '%@'", key)->utf8());
  root->setObjectForKey(dictionary, key);
}
void QWCascadingTree::removeDictionaryForKey(const String& key) {
  if (auto root = tree()) root->removeObjectForKey(key);
}
String QWCascadingTree::description() const {
  auto root = tree();
  return root ? root->description() : String("(null)");
}

// ---- registries

const MutableDictionary& QWCascadingTree::aliases() {
  static auto& all = *new auto(make<NSMutableDictionary>());
  return all;
}
void QWCascadingTree::registerAliasForKey(const String& replacement, const String& alias) {
  aliases()->setObjectForKey(replacement, alias);
}

const Ref<NSMutableArray>& QWCascadingTree::transformers() {
  static auto& all = *new auto(make<NSMutableArray>());
  return all;
}
void QWCascadingTree::registerTransformerForPredicate(const QWCascadingTreeTransformer::Transformer& transformer,
                                                      const QWCascadingTreeTransformer::Predicate& predicate,
                                                      const QWCascadingTreeTransformer::KeyTest& keyTest) {
  auto rule = make<QWCascadingTreeTransformer>();
  rule->setKeyTest(keyTest);
  rule->setPredicate(predicate);
  rule->setTransformer(transformer);
  transformers()->addObject(rule);
}

// What every tree knows from the start.

static bool registerDevices() {
  struct {
    std::string name, screen, idiom;
  } devices[] = {{"iPhone", "", "Phone"},
                 {"iPhone4", "0 0 640 960", "Phone"},
                 {"iPhone5", "0 0 640 1136", "Phone"},
                 {"iPhone6", "0 0 750 1334", "Phone"},
                 {"iPhone6+", "0 0 1080 1920", "Phone"},
                 {"iPad", "", "Pad"}};
  for (bool lowercase : {false, true})
    for (auto& [name, screen, idiom] : devices) {
      auto selector = "@device[" + (screen.empty() ? "" : "mainScreen.nativeBounds='" + screen + "';") +
                      "userInterfaceIdiom='UIUserInterfaceIdiom" + idiom + "']";
      QWCascadingTree::registerAliasForKey(selector,
                                           "@" + (lowercase ? String(name)->lowercaseString()->utf8() : name));
    }
  return true;
}

// "style" : "big" takes over the object "style" of a node around this one, and is called "big".
static bool registerNames() {
  auto namesAnObjectAround = [](Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) {
    return nodeKey != QWCascadingTreeInjections::variables && is<NSString>(value) &&
           static_cast<Node&>(node).hasObjectInAncestors(key) && !Class::named(key);
  };
  auto inherit = [](Key, NSMutableDictionary& node, Key key, const Object& value) {
    String name = std::string(key);
    node.removeObjectForKey(name);
    node.setObjectForKey(make<NSMutableArray>(std::vector<Object>{name}), QWCascadingTreeInherits);
    node.setObjectForKey(value, "name");
  };
  QWCascadingTree::registerTransformerForPredicate(inherit, namesAnObjectAround,
                                                   [](Key, bool hasObjects) { return hasObjects; });
  return true;
}

static const bool registered = registerDevices() && registerNames();
