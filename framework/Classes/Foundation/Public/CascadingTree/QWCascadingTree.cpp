/*
 * Loads files into a tree of nodes and answers lookups in it. A load works on a new root, adds a
 * file and its imports, then resolves keys, runs transformers, completes inheritance and replaces
 * references, before finishLoading() puts the root in place of the current tree. The lock covers
 * just this exchange, and lookups keep a reference to the root they started with. Loaded files are
 * observed, and a change to one of them loads the whole list again.
 */
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInjections.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeKeyResolver.h"
#include "framework/Classes/Foundation/Public/ResourceManager/QWResourceManager.h"
#include "platform/Foundation/Archives/NSJSONSerialization.h"

IMPLEMENT(QWCascadingTree)

using Node = QWCascadingTreeDictionary;

// The result of loading is ignored, so a tree whose file can't be read is still created, without
// that file's content.
void QWCascadingTree::init(const String& path) {
  super::init();
  loadContentOfFile(path);
}

// ---- loading

MutableDictionary QWCascadingTree::tree() const {
  // The lock protects the pointer, not the nodes. The returned reference keeps a tree alive for
  // its caller even if setTree() replaces it meanwhile.
  std::lock_guard guard(lock_);
  return tree_;
}
void QWCascadingTree::setTree(const MutableDictionary& tree) {
  // Locals are destroyed in reverse order, so this must be declared before the guard.
  auto previous = tree;  // the old tree is destroyed after the lock is released
  std::lock_guard guard(lock_);
  std::swap(tree_, previous);
}
// Starts from a copy of the present tree, so that new content is added to what earlier files
// brought while lookups still use the old root.
void QWCascadingTree::createRootForLoading() {
  auto present = tree();
  newRoot_ = present ? Node::copyForLoading(*present) : make<Node>();
}
// Needs a root in newRoot_ and leaves it null. The key resolver is dropped too, so the next load
// creates one with the aliases and transformers registered by then.
void QWCascadingTree::finishLoading() {
  newRoot_->finishLoading(Node::nodeFrom(tree()));
  setTree(std::exchange(newRoot_, nullptr));
  keyResolver_.reset();
}

bool QWCascadingTree::loadContentOfFile(const String& path) {
  // Done before the path is tested, so a tree exists even if the file is refused.
  if (!tree()) setTree(make<Node>());
  if (!canLoad(path)) return false;
  // Must be determined before reading, which increases newNodes_. A count above 0 means that
  // appended files are still waiting for the passes below.
  bool isReady = !newNodes_ && containsObjectForKey(tree(), QWCascadingTreeEmpty);
  auto content = readAndObserveFile(path);
  // The file couldn't be read. A tree that is ready for lookups stays as it is.
  if (!content && isReady) return keyResolver_.reset(), false;

  createRootForLoading();
  // Without content, the passes still run, because an earlier appended file may need them.
  if (content) addContentOfFile(content, path);
  // The count covers this file, its imports and files appended since the last load. It is set back
  // to 0, so that no node is counted twice.
  nodeBudget_.addNodesOfFile(std::exchange(newNodes_, 0));
  keyResolver_->resolveKeysRecursively(*newRoot_);
  // Transformers come before inheritance, because they can add "@inherits" entries, as the one in
  // registerNames() does.
  if (expandsShortForms()) keyResolver_->runTransformers(*newRoot_);
  QWCascadingTreeInheritance inheritance(nodeBudget_);
  inheritance.completeRecursively(*newRoot_);
  if (expandsShortForms())
    QWCascadingTreeInjections(*keyResolver_, inheritance, nodeBudget_).replaceReferencesRecursively(*newRoot_);
  finishLoading();
  return bool(content);
}
// Adds the file without the passes of loadContentOfFile(). newNodes_ keeps its count, so the next
// file that is loaded runs them for this content as well, even if that file can't be read.
bool QWCascadingTree::appendContentOfFile(const String& path) {
  createRootForLoading();
  bool isAdded = importContentOfFile(path);
  finishLoading();
  return isAdded;
}

// Splits a file name at its first dot: "main.style" becomes "main" and "style". Without a dot, the type is
// `defaultType`.
static std::pair<String, String> splitName(const String& path, const String& defaultType) {
  // Everything after the first dot is the type: "main.dark.style" becomes "main" and "dark.style".
  auto name = path->lastPathComponent()->utf8();
  auto dot = name.find('.');
  if (dot == name.npos) return {name, defaultType};
  return {name.substr(0, dot), name.substr(dot + 1)};
}

// The null path of a missing file can be passed on to importContentOfFile(), where canLoad()
// refuses it.
String QWCascadingTree::pathOfFileNamedOfType(const String& name, const String& type) {
  auto path = QWResourceManager::pathForResourceOfType(name, type);
  if (!path) NSLog("**** Reading error : there is no file '%@.%@'", name, type);
  return path;
}

// Returns the file's content. Logs an error and returns null if the file can't be read or its top level isn't an
// object.
static Ref<Node> readTreeFile(const String& path, size_t& nodes, QWCascadingTreeKeyResolver& keyResolver) {
  Ref<NSError> error;
  auto data = NSData::dataWithContentsOfFile(path, &error);
  if (!data) {
    NSLog("**** Reading error : file '%@' can't be read : '%@'", path->lastPathComponent(),
          error->localizedDescription());
    return {};
  }
  // The parser creates its objects with this, so they become tree nodes, and are counted and
  // inspected without a second walk through the content.
  auto makeNode = [&](HashedList&& entries) {
    ++nodes;
    auto node = make<Node>(std::move(entries));
    keyResolver.inspectNode(*node);
    return node;
  };
  auto content = NSJSONSerialization::JSONObjectWithData(data, makeNode, &error);
  if (auto node = as<Node>(content)) return node;
  NSLog("**** Parsing error : invalid format in file '%@' at line : '%@' with error : '%@'", path->lastPathComponent(),
        content ? box(1) : error->userInfo()[NSJSONSerialization::lineKey],
        content ? "The top level isn't an object." : error->localizedDescription());
  return {};
}

// Refusing loaded files also ends circular imports: if a file imports another that imports the
// first, the second import of the first does nothing.
bool QWCascadingTree::canLoad(const String& path) const { return path && !loadedFiles_->containsObject(path); }
Dictionary QWCascadingTree::readAndObserveFile(const String& path) {
  // Observed and recorded before reading, so a file that can't be read now is tried again after it
  // changes. Until then, canLoad() refuses it.
  observeFile(path);
  loadedFiles_->addObject(path);
  // A file and its imports share one resolver, which lives until finishLoading().
  if (!keyResolver_)
    keyResolver_ = std::make_shared<QWCascadingTreeKeyResolver>(aliases(), transformers(), nodeBudget_);
  return readTreeFile(path, newNodes_, *keyResolver_);
}
void QWCascadingTree::addContentOfFile(const Dictionary& content, const String& path) {
  // Imports are processed first, so the file's own entries are set after the imported ones. Nested
  // imports use the extension of this file, not that of the file loaded first.
  if (keyResolver_->hasImports())
    processImportsForDictionaryWithMainExtension(content, splitName(path, nullptr).second);
  for (auto& entry : content)
    if (textOf(entry.key) != QWCascadingTreeImport) newRoot_->setObjectForKey(entry.value, entry.key);
}
// Requires createRootForLoading() to have been called, because the entries go into newRoot_.
// Publishing them is left to the caller.
bool QWCascadingTree::importContentOfFile(const String& path) {
  if (!canLoad(path)) return false;
  auto content = readAndObserveFile(path);
  if (content) addContentOfFile(content, path);
  return bool(content);
}

// Adds the imported files to the top level, even if "@import" is in a nested object.
void QWCascadingTree::processImportsForDictionaryWithMainExtension(const Dictionary& dictionary,
                                                                   const String& extension) {
  if (auto imports = as<NSArray>(dictionary->objectForKey(QWCascadingTreeImport)))
    for (auto& file : imports) {
      // In "main.style", an import of "colors" looks for "colors.style", while "icons.json" keeps
      // its own type.
      auto [name, type] = splitName(file->description(), extension);
      importContentOfFile(pathOfFileNamedOfType(name, type));
    }
  // Descends into nested objects but not into lists, so an "@import" in an object within a list
  // isn't found.
  for (auto& entry : dictionary)
    if (auto object = Node::nodeFrom(entry.value)) processImportsForDictionaryWithMainExtension(object, extension);
}

// ---- reloading

void QWCascadingTree::observeFile(const String& path) {
  // The block captures only the path and receives the tree as an argument, so it doesn't hold a
  // reference to the tree itself.
  QWResourceManager::addObserverForPathObjectUsingBlock(path, this, [path](const Object& tree, const Object& moved) {
    as<QWCascadingTree>(tree)->reloadChangedFile(path, as<NSString>(moved));
  });
}
// The position matters because the files are loaded again in the order of this set.
void QWCascadingTree::reloadChangedFile(const String& path, const String& newPath) {
  auto files = make<NSMutableSet>();  // a new set, in which the renamed file keeps its position
  for (auto& file : loadedFiles_) files->addObject(equal(file, path) ? newPath : file);
  loadedFiles_ = files;
  reloadAfterFileUpdate();
}
void QWCascadingTree::reloadAfterFileUpdate() {
  // Reading a file registers its observer again, so the old ones are removed first to avoid
  // duplicates.
  QWResourceManager::removeObserver(this);
  // The list is taken before the set is cleared, and the set must be empty before loading, or
  // canLoad() would refuse every file.
  auto files = loadedFiles_->allObjects();
  loadedFiles_->removeAllObjects();
  nodeBudget_ = {};
  newNodes_ = 0;
  // An empty root is put in place first. Otherwise createRootForLoading() would copy the old tree,
  // and entries deleted from a file would remain.
  newRoot_ = make<Node>();
  finishLoading();
  for (auto& file : files) loadContentOfFile(as<NSString>(file));
}
void QWCascadingTree::copyContentFrom(const QWCascadingTree& other) {
  QWResourceManager::removeObserver(this);
  setTree(other.tree());
  newNodes_ = other.newNodes_;
  nodeBudget_ = other.nodeBudget_;
  loadedFiles_ = other.loadedFiles_;
  // Observers are registered per tree, so this one needs its own for the files it takes over.
  for (auto& file : loadedFiles_) observeFile(as<NSString>(file));
}

// ---- lookups and entries

MutableDictionary QWCascadingTree::dictionaryForObjectPropertyName(const Object& object,
                                                                   const String& propertyName) const {
  auto root = tree();
  // The leading "::" selects the function for nodes. Without it, the name would refer to this
  // method, which takes other arguments.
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

// Changes the current tree in place, without a new root. A key that is already present is a
// programming error and ends in assertionFailure. After a file update the entry is gone, because
// the tree is then built again from its files alone.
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

// ---- aliases and transformers

const MutableDictionary& QWCascadingTree::aliases() {
  // Created at the first call, so static initializers can register aliases whatever order they run
  // in. It is never deleted.
  static auto& all = *new auto(make<NSMutableDictionary>());
  return all;
}
// The alias is the key of the entry, so registering the same alias again replaces its earlier
// meaning.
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
  // Rules are appended in the order of registration, and the list is shared by all trees.
  auto rule = make<QWCascadingTreeTransformer>();
  rule->setKeyTest(keyTest);
  rule->setPredicate(predicate);
  rule->setTransformer(transformer);
  transformers()->addObject(rule);
}

// ---- built-in aliases and transformers

static bool registerDevices() {
  struct {
    std::string name, screen, idiom;
  } devices[] = {{"iPhone", "", "Phone"},
                 {"iPhone4", "0 0 640 960", "Phone"},
                 {"iPhone5", "0 0 640 1136", "Phone"},
                 {"iPhone6", "0 0 750 1334", "Phone"},
                 {"iPhone6+", "0 0 1080 1920", "Phone"},
                 {"iPad", "", "Pad"}};
  // Registers each name twice, as "@iPhone5" and as "@iphone5".
  for (bool lowercase : {false, true})
    for (auto& [name, screen, idiom] : devices) {
      // An empty screen leaves out the size condition. "iPad" gives
      // "@device[userInterfaceIdiom='UIUserInterfaceIdiomPad']", while "iPhone5" also requires
      // mainScreen.nativeBounds='0 0 640 1136'.
      auto selector = "@device[" + (screen.empty() ? "" : "mainScreen.nativeBounds='" + screen + "';") +
                      "userInterfaceIdiom='UIUserInterfaceIdiom" + idiom + "']";
      QWCascadingTree::registerAliasForKey(selector,
                                           "@" + (lowercase ? String(name)->lowercaseString()->utf8() : name));
    }
  return true;
}

// If an ancestor has an object "style", the entry "style" : "big" makes its node inherit that object and sets the
// node's "name" to "big".
static bool registerNames() {
  // A key that is also the name of a class is left alone, as are entries directly in the node for
  // variables and values that aren't strings.
  auto namesAnObjectAround = [](Key nodeKey, NSMutableDictionary& node, Key key, const Object& value) {
    return nodeKey != QWCascadingTreeInjections::variables && is<NSString>(value) &&
           static_cast<Node&>(node).hasObjectInAncestors(key) && !Class::named(key);
  };
  auto inherit = [](Key, NSMutableDictionary& node, Key key, const Object& value) {
    // Copies the key before its entry is removed, since `key` may refer to text that the entry
    // owns. "style" : "big" then becomes "@inherits" : ["style"] and "name" : "big".
    String name = std::string(key);
    node.removeObjectForKey(name);
    node.setObjectForKey(make<NSMutableArray>(std::vector<Object>{name}), QWCascadingTreeInherits);
    node.setObjectForKey(value, "name");
  };
  QWCascadingTree::registerTransformerForPredicate(inherit, namesAnObjectAround,
                                                   [](Key, bool hasObjects) { return hasObjects; });
  return true;
}

// Runs during static initialization, so the built-in rules come before those that are registered
// once the program has started.
static const bool registered = registerDevices() && registerNames();
