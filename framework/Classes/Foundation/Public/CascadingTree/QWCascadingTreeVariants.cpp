#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"

#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/Helpers/QWVersion.h"
#include "framework/Classes/Foundation/Public/Helpers/TextParts.h"
#include "platform/UIKit/UIDevice.h"

using Node = QWCascadingTreeDictionary;

// Entries of a variant that applies replace those of the node.
static void merge(Node& node, Node& variant) {
  for (auto& entry : variant.ownEntries()) node.ownEntries().set(entry.key, entry.value);
}

// ---- aliases

static void makeAllAliases(Node& node) {
  auto& entries = node.ownEntries();
  auto replacement = [](const Object& text) { return QWCascadingTree::aliases()->objectForKey(text); };
  for (auto& [key, value, hash] : node.snapshot()) {
    auto name = key;
    if (auto other = replacement(key)) {
      entries.remove(entries.find(key));
      entries.set(name = other, value);
    }
    if (auto other = is<NSString>(value) ? replacement(value) : Object()) entries.set(name, other);
  }
}

// ---- devices

// Does the selector with the device's present values read like the selector itself?
static bool fitsDevice(std::string_view selector) {
  auto format = make<QWCascadingTreeItemFormat>(selector);
  return format->format()->utf8() == format->formatForObjectPropertyNameClassName(
                                         UIDevice::currentDevice(), QWCascadingTreeDevice, QWCascadingTreeDevice);
}

static void makeAllPlatformSpecific(Node& node) {
  for (auto& [key, value, hash] : node.snapshot()) {
    bool isVariant = false, fits = false;
    eachPart(textOf(key), ',', [&](std::string_view member) {
      member = trimmed(member);
      if (fits || !member.starts_with(QWCascadingTreeDevice)) return;
      isVariant = true;
      fits = fitsDevice(member);
    });
    if (!isVariant) continue;
    node.ownEntries().remove(node.ownEntries().find(key));
    if (auto variant = fits ? Node::in(value) : nullptr) {
      makeAllAliases(*variant);
      makeAllPlatformSpecific(*variant);
      merge(node, *variant);
    }
  }
}

// ---- system versions

static bool fitsOSVersion(Key sign, float version) {
  float running = QWOSVersion()->floatValue();
  return sign == "<"    ? running < version
         : sign == "<=" ? running <= version
         : sign == ">"  ? running > version
         : sign == ">=" ? running >= version
         : sign == "!=" ? running != version
                        : (sign == "=" || sign == "==") && running == version;
}

static void makeAllOSVersionSpecific(Node& node) {
  for (auto& [key, value, hash] : node.snapshot()) {
    if (!trimmed(textOf(key)).starts_with(QWCascadingTreeOSVersion)) continue;
    node.ownEntries().remove(node.ownEntries().find(key));

    std::string condition(trimmed(textOf(key)));  // @ios >= 7.0
    std::replace(condition.begin(), condition.end(), '\t', ' ');
    std::vector<std::string_view> parts;
    eachPart(condition, ' ', [&](std::string_view part) { parts.push_back(part); });
    if (parts.size() != 3) {
      NSLog("Invalid syntax for os version selector : %@", key);
    } else if (auto variant = Node::in(value); variant && fitsOSVersion(parts[1], float(leadingDecimal(parts[2])))) {
      makeAllOSVersionSpecific(*variant);
      merge(node, *variant);
    }
  }
}

// ---- selectors

// The keys of a group such as "UILabel, UIButton[ tag = 3 ]", in their normal form.
static std::vector<String> parseFormatGroups(Key key) {
  std::vector<String> selectors;
  eachPart(key, ',', [&](std::string_view member) {
    if (!trimmed(member).empty()) selectors.push_back(QWCascadingTreeItemFormat::normalizeFormat(member));
  });
  return selectors;
}

// Each selector of a group gets entries of its own.
static void separateGroups(Node& node) {
  HashedList separated;
  for (auto& entry : node.ownEntries()) {
    auto object = Node::in(entry.value);
    if (!object || textOf(entry.key).find_first_of(" \t,[") == Key::npos) {
      separated.set(entry.key, entry.value);
      continue;
    }
    for (auto& selector : parseFormatGroups(textOf(entry.key))) separated.set(selector, object->deepCleanCopy());
  }
  node.ownEntries() = std::move(separated);
}

// ---- transformers

// Did any of them rewrite something?
static bool makeAllTransform(Node& node, Key nodeKey) {
  bool changed = false;
  for (auto& [key, former, hash] : node.snapshot()) {
    auto letters = textOf(key);
    auto value = node.ownValue(letters);  // the node may have changed under way
    if (!value || letters == QWCascadingTreeInherits || letters == QWCascadingTreeImport ||
        letters == QWCascadingTreeDevice)
      continue;
    for (auto& transformer : QWCascadingTree::transformers())
      changed |= static_cast<QWCascadingTreeTransformer&>(*transformer.root()).transform(nodeKey, node, letters, value);
  }
  return changed;
}

// ---- the pass

static void makeNodes(Node& node) {
  for (auto& entry : node.snapshot())
    if (!is<NSString>(entry.value)) node.ownEntries().set(entry.key, Node::madeOfNodes(entry.value));
}

static void settleKeys(Node& node) {
  makeNodes(node);
  makeAllAliases(node);
  makeAllPlatformSpecific(node);
  makeAllOSVersionSpecific(node);
  separateGroups(node);
  for (auto& child : node.children()) {
    child.node->around = &node;
    settleKeys(*child.node);
  }
}

static void makeAllTransformRecursively(Node& node, Key nodeKey) {
  if (makeAllTransform(node, nodeKey)) makeNodes(node);
  for (auto& [child, key] : node.children()) {
    child->around = &node;
    makeAllTransformRecursively(*child, textOf(key));
  }
}

void QWCascadingTreeVariants::initAfterLoading(Node& node, Key nodeKey) {
  // The transformer that all trees have looks at texts only. Others may look into the objects at the top of a file, and
  // so does a top that inherits.
  if (QWCascadingTree::transformers()->count() > 1 || node.ownValue(QWCascadingTreeInherits))
    for (auto& entry : node.ownEntries())
      if (auto section = Node::in(entry.value)) section->readText();
  settleKeys(node);
  makeAllTransformRecursively(node, nodeKey);
}
