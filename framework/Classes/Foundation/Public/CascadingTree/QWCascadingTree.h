// Reads configuration files into one tree of dictionaries, and finds the entries that apply to an object.
//
// The files are JSON with comments and a few keywords. A key can select what its entries apply to:
//
//   "UILabel[tag='3'], UIButton" : { ... }    labels with the tag 3, and all buttons
//   "@iPad" : { ... }, "@ios >= 7.0" : { ... }    certain devices and system versions only
//   "@inherits" : [ "Buttons.Primary" ]    copies the entries of other objects that this one doesn't have
//   "@import" : [ "common", "Colors.style" ]    reads other files first
//
// A string that names another value of the tree, such as "titleLabel" : "BigLabel", is replaced by a copy of that
// value.
#pragma once
#include <mutex>

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeNodeBudget.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeTransformer.h"

class QWCascadingTree : public NSObject {
  OBJECT(QWCascadingTree, NSObject)
  void init(const String& path);  // loads the file
  static Ref<QWCascadingTree> treeWithContentOfFile(const String& path) { return make<QWCascadingTree>(path); }

  // Adds a file with its imports, and resolves the keywords and references in the whole tree. Returns false if the file
  // can't be read or has been loaded before.
  virtual bool loadContentOfFile(const String& path);
  // Adds a file without resolving its keywords and references. The next loadContentOfFile() does that.
  bool appendContentOfFile(const String& path);
  // Returns the path of a resource file for a tree. Logs an error and returns null if there is none.
  static String pathOfFileNamedOfType(const String& name, const String& type);
  virtual void reloadAfterFileUpdate();

  // Lookups that start at the root. Lookups that start at another node are in NSMutableDictionary+QWCascadingTree.h.
  MutableDictionary dictionaryForObjectPropertyName(const Object& object, const String& propertyName) const;
  MutableDictionary dictionaryForClass(Class& c) const;
  Object dictionaryForKey(Key key) const;  // searches the root only

  void addDictionaryForKey(const MutableDictionary& dictionary, const String& key);
  void removeDictionaryForKey(const String& key);

  // The root, null before the first load. Each load creates a new root, so other threads can go on reading the previous
  // one.
  MutableDictionary tree() const;
  void setTree(const MutableDictionary& tree);
  // The paths of all loaded files, including imported ones, in the order of loading.
  const Ref<NSMutableSet>& loadedFiles() const { return loadedFiles_; }
  void setLoadedFiles(const Ref<NSMutableSet>& files) { loadedFiles_ = files; }

  // Replaces the content of this tree by that of `other`.
  void copyContentFrom(const QWCascadingTree& other);

  String description() const override;

  // Aliases are short forms that every tree replaces in keys and strings while it loads files. They are registered
  // during static initialization.
  static const MutableDictionary& aliases();
  static void registerAliasForKey(const String& replacement, const String& alias);

  static const Ref<NSMutableArray>& transformers();
  static void registerTransformerForPredicate(const QWCascadingTreeTransformer::Transformer& transformer,
                                              const QWCascadingTreeTransformer::Predicate& predicate,
                                              const QWCascadingTreeTransformer::KeyTest& keyTest = nullptr);

 protected:
  virtual void observeFile(const String& path);  // reloads the tree when the file changes
  // Returns whether transformers rewrite entries, and whether strings that name another value are replaced by it.
  virtual bool expandsShortForms() const { return true; }
  QWCascadingTreeNodeBudget& nodeBudget() { return nodeBudget_; }

 private:
  bool canLoad(const String& path) const;  // false if `path` is null or already loaded
  void createRootForLoading();
  void finishLoading();
  bool importContentOfFile(const String& path);
  Dictionary readAndObserveFile(const String& path);
  void addContentOfFile(const Dictionary& content, const String& path);
  void processImportsForDictionaryWithMainExtension(const Dictionary& dictionary, const String& extension);
  void reloadChangedFile(const String& path, const String& newPath);

  mutable std::mutex lock_;  // protects `tree_`
  MutableDictionary tree_;
  Ref<QWCascadingTreeDictionary> newRoot_;                         // the new root, only set while files are loaded
  std::shared_ptr<class QWCascadingTreeKeyResolver> keyResolver_;  // resolves keywords, only set while files are loaded
  size_t newNodes_ = 0;  // number of nodes read since the last loadContentOfFile()
  QWCascadingTreeNodeBudget nodeBudget_;
  Ref<NSMutableSet> loadedFiles_ = make<NSMutableSet>();
};
