// Reads files of settings into one tree of dictionaries, and finds the settings of an object in it.
//
// The files are JSON with comments and a few words of their own. A key may select what its entries are for:
//
//   "UILabel[tag='3'], UIButton" : { ... }    objects of a class with these values; a group gives each the same entries
//   "@iPad" : { ... }, "@ios >= 7.0" : { ... }    entries for some devices and system versions only
//   "@inherits" : [ "Buttons.Primary" ]    takes over what other objects hold and this one doesn't
//   "@import" : [ "common", "Colors.style" ]    reads other files first
//
// A text that names another object of the file, such as "titleLabel" : "BigLabel", becomes a copy of that object.
#pragma once
#include <mutex>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeGrowth.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeTransformer.h"

class QWCascadingTree : public NSObject {
  OBJECT(QWCascadingTree, NSObject)
  void init(const String& path);  // loads the file
  static Ref<QWCascadingTree> treeWithContentOfFile(const String& path) { return make<QWCascadingTree>(path); }

  // Adds a file with its imports and makes the whole tree ready. False when the file adds nothing: it can't be read or
  // has been read already.
  virtual bool loadContentOfFile(const String& path);
  // Only adds it: what it holds is made ready by the next load.
  bool appendContentOfFile(const String& path);
  // Of a resource that a tree is to be made of. Nothing, and a log line, when there is none.
  static String pathOfFileNamedOfType(const String& name, const String& type);
  virtual void reloadAfterFileUpdate();

  // Lookups from the root. NSMutableDictionary+QWCascadingTree.h has those from a node.
  MutableDictionary dictionaryForObjectPropertyName(const Object& object, const String& propertyName) const;
  MutableDictionary dictionaryForClass(Class& c) const;
  Object dictionaryForKey(Key key) const;  // of the root alone

  void addDictionaryForKey(const MutableDictionary& dictionary, const String& key);
  void removeDictionaryForKey(const String& key);

  // The root; nothing before the first load. Each load makes a new one beside it: whoever reads meanwhile, on any
  // thread, has the former one as it was.
  MutableDictionary tree() const;
  void setTree(const MutableDictionary& tree);
  const Ref<NSMutableSet>& loadedFiles() const { return loadedFiles_; }  // imported ones too, in their order
  void setLoadedFiles(const Ref<NSMutableSet>& files) { loadedFiles_ = files; }

  // Takes the place of what it holds with what another tree has loaded.
  void copyContentFrom(const QWCascadingTree& other);

  String description() const override;

  // Other spellings of keys and texts, for all trees. Registered while classes load.
  static const MutableDictionary& aliases();
  static void registerAliasForKey(const String& replacement, const String& alias);

  static const Ref<NSMutableArray>& transformers();
  static void registerTransformerForPredicate(const QWCascadingTreeTransformer::Transformer& transformer,
                                              const QWCascadingTreeTransformer::Predicate& predicate,
                                              const QWCascadingTreeTransformer::KeyTest& keyTest = nullptr);

 protected:
  virtual void observeFile(const String& path);  // a file that the tree is made of
  // Whether transformers rewrite entries, and texts that name an object are replaced by it.
  virtual bool expandsShortForms() const { return true; }
  QWCascadingTreeGrowth& growth() { return growth_; }

 private:
  bool isNotLoaded(const String& path) const;  // each file is read once
  void startLoading();
  void finishLoading();
  bool importContentOfFile(const String& path);
  Dictionary readNewFile(const String& path);
  void addContentOfFile(const Dictionary& content, const String& path);
  void processImportsForDictionaryWithMainExtension(const Dictionary& dictionary, const String& extension);
  void fileHasChanged(const String& path, const String& newPath);

  mutable std::mutex lock_;  // of the reference to the root
  MutableDictionary tree_;
  Ref<QWCascadingTreeDictionary> nextRoot_;                  // the next root, while files are loaded
  std::shared_ptr<class QWCascadingTreeVariants> variants_;  // the first passes over them, which begin as they are read
  size_t newNodes_ = 0;                                      // since the last load
  QWCascadingTreeGrowth growth_;
  Ref<NSMutableSet> loadedFiles_ = make<NSMutableSet>();
};
