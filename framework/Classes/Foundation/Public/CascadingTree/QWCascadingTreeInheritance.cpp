#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeInheritance.h"

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"

using Node = QWCascadingTreeDictionary;

static constexpr size_t deepest = 200;  // objects that wait for each other

bool isInside(const Node& node, const Node& other) {
  auto n = &node;
  while (n && n != &other) n = n->around;
  return n;
}

// ---- the pass

QWCascadingTreeInheritance::QWCascadingTreeInheritance(Node& present)
    : present_(present), root_(present.around ? *present.around : present) {}

void QWCascadingTreeInheritance::postInitAfterLoading(Node& node) {
  if (!visited_.insert(&node).second) return;
  visiting_.insert(&node);
  makeAllInherits(node);
  // All children take over what they inherit before anybody looks into one of them: a path leads to all that it holds.
  auto children = node.children();
  for (auto& child : children) makeAllInherits(*child.node);
  for (auto& child : children) postInitAfterLoading(*child.node);
  visiting_.erase(&node);
}

// ---- finding objects

Object QWCascadingTreeInheritance::findObjectInHierarchy(Key path, Node& node) {
  auto normal =
      QWCascadingTreeItemFormat::mayBeNormalized(path) ? QWCascadingTreeItemFormat::normalizeFormat(path) : String();
  for (auto around = &node; around; around = around->around) {
    auto found = valueAtPath(path, *around);
    if ((!found || found.root() == &node) && normal) found = valueAtPath(normal, *around);
    if (found && found.root() != &node) return found;
  }
  return {};
}

Object QWCascadingTreeInheritance::valueAtPath(Key path, Node& start) {
  for (auto node = &start; !path.starts_with('@');) {
    auto dot = path.find('.');
    auto key = path.substr(0, dot);
    auto value = node->ownValue(key);
    auto object = Node::in(value);
    if (object) object = reached(*object, *node, key);
    if (dot == path.npos) return Node::in(value) ? Object(object) : value;
    if (!object) break;
    ++passing_;
    makeAllInherits(*object);
    --passing_;
    node = object;
    path = path.substr(dot + 1);
  }
  return {};
}

// Another section may still be text, or the program may have changed it. One that was only added isn't there yet.
Node* QWCascadingTreeInheritance::reached(Node& found, const Node& from, Key key) {
  bool isOther = &from == &root_ && &root_ != &present_ && &found != &present_;
  if (isOther && !found.isLoaded()) return nullptr;
  if (!isOther && !found.isText()) return &found;
  auto& copy = sections_[&found];
  if (!copy) {
    copy = found.copyAsInFile();
    copy->around = &root_;
    QWCascadingTreeVariants::initAfterLoading(*copy, key);
  }
  return copy.get();
}

// ---- taking over

static void takeMissing(Node& source, Node& target) {
  for (auto& entry : source.ownEntries())
    if (!target.ownEntries().find(entry.key)) target.ownEntries().set(entry.key, target.copyForChild(entry.value));
}

// Everything that the target doesn't hold itself, level by level.
static void applyHierarchically(Node& source, Node& target) {
  takeMissing(source, target);
  for (auto& entry : source.ownEntries())
    if (auto from = Node::in(entry.value), to = Node::in(target.ownValue(textOf(entry.key))); from && to)
      applyHierarchically(*from, *to);
}

static bool holdsObjects(const Array& list) { return list->count() && Node::in(list->firstObject()); }

// Position by position; the longer list's end stays.
static Object mergedLists(const Array& source, const Array& own, Node& target) {
  auto merged = own->objects();
  for (size_t i = 0; i < source->count(); ++i) {
    if (i == merged.size())
      merged.push_back(as<NSArray>(target.copyForChild(arrayOf(source[i])))->firstObject());
    else if (auto from = Node::in(source[i]), to = Node::in(merged[i]); from && to)
      applyHierarchically(*from, *to);
  }
  return make<NSMutableArray>(std::move(merged));
}

// The same, but for the node's own lists: those of objects are merged, and an inherited list of plain values replaces
// them.
static void inherit(Node& source, Node& target) {
  for (auto& entry : source.ownEntries()) {
    auto from = as<NSArray>(entry.value), to = as<NSArray>(target.ownValue(textOf(entry.key)));
    if (from && to)
      target.ownEntries().set(entry.key, holdsObjects(from) || holdsObjects(to) ? mergedLists(from, to, target)
                                                                                : target.copyForChild(from));
  }
  applyHierarchically(source, target);
}

// ---- inheriting

void QWCascadingTreeInheritance::makeAllInherits(Node& node) {
  auto names = as<NSArray>(node.ownValue(QWCascadingTreeInherits));
  if (!names || !inheriting_.insert(&node).second) return;
  for (auto& name : names)
    if (auto source = sourceNamed(name, node)) {
      completeRivals(*source, node);
      inherit(*source, node);
    }
  inheriting_.erase(&node);
  node.ownEntries().remove(node.ownEntries().find(std::string_view(QWCascadingTreeInherits)));
}

// What the node's own objects inherit comes before what the source has in their places.
void QWCascadingTreeInheritance::completeRivals(Node& source, Node& node) {
  std::vector<Ref<Node>> rivals;
  auto add = [&](const Object& value) {
    if (auto object = Node::in(value); object && !object->isText()) rivals.emplace_back(object);
  };
  for (auto& entry : source.ownEntries()) {
    auto own = node.ownValue(textOf(entry.key));
    add(own);
    if (auto list = as<NSArray>(own))
      for (auto& element : list) add(element);
  }
  if (rivals.empty()) return;
  takeMissing(source, node);  // they may inherit from that
  for (auto& rival : rivals) postInitAfterLoading(*rival);
}

Node* QWCascadingTreeInheritance::sourceNamed(const Object& name, Node& node) {
  auto source = Node::in(findObjectInHierarchy(textOf(name), node));
  if (!source) {
    if (isInside(node, present_))  // other sections complain when it's their turn
      NSLog("QWCascadingTree Inheritance - Could Not find object with keypath : '%@'", name);
    return nullptr;
  }
  // What the node lies in, and what is being put together right now, would come to contain itself.
  if (isInside(node, *source) || visiting_.count(source) || inheriting_.count(source) || visiting_.size() > deepest) {
    if (!passing_) NSLog("QWCascadingTree Inheritance - '%@' leads back to the object that inherits it", name);
    return nullptr;
  }
  postInitAfterLoading(*source);
  return source;
}
