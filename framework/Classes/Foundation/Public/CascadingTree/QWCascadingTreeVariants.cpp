#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeVariants.h"

#include "framework/Classes/Foundation/Public/CascadingTree/NSMutableDictionary+QWCascadingTree.h"
#include "framework/Classes/Foundation/Public/CascadingTree/QWCascadingTreeTransformer.h"
#include "framework/Classes/Foundation/Public/Helpers/Objects/QWVersion.h"
#include "framework/Classes/Foundation/Public/Helpers/Text/TextParts.h"
#include "platform/UIKit/Device/UIDevice.h"

using Variants = QWCascadingTreeVariants;
using Node = QWCascadingTreeDictionary;

// ---- what a key says

static bool isForSystem(const Object& key) { return trimmed(textOf(key)).starts_with(QWCascadingTreeOSVersion); }
static bool isGroup(const Object& key) {
  auto text = textOf(key);
  return std::any_of(text.begin(), text.end(), [](char c) { return c == ' ' || c == '\t' || c == ',' || c == '['; });
}

static bool isInNormalForm(Key selector) {
  return selector.find(',') == Key::npos && QWCascadingTreeItemFormat::mayBeNormalized(selector) &&
         QWCascadingTreeItemFormat::normalizeFormat(selector)->isEqualToString(selector);
}

// ---- the pass over keys

void Variants::initAfterLoading(Node& node) {
  if (node.keys == Node::AllSettled) return;
  if (node.keys == Node::Unknown) enter(node);
  if (node.keys == Node::Open) {
    for (auto step : {&Variants::makeAllAliases, &Variants::makeAllPlatformSpecific,
                      &Variants::makeAllOSVersionSpecific, &Variants::separateGroups})
      if (auto entries = unsettled(node); !entries.empty()) (this->*step)(node, entries);
    enter(node);
  }
  node.eachChild([&](Node& child, const Object&) { initAfterLoading(child); });
}

void Variants::enter(Node& node) {
  node.inheritance = {};
  node.hasNames = false;
  bool areKeysSettled = true, isSettled = true, inherits = false;
  for (auto& entry : node.ownEntries()) {
    auto& facts = factsAbout(entry);
    areKeysSettled &= facts.isSettled;
    inherits |= facts.inherits;
    if (isPlain(entry.value)) {
      areKeysSettled &= !is<NSString>(entry.value) || !aliasOf(entry.value);
      continue;
    }
    eachNodeIn(entry.value, entry.key, [&](Node& child, const Object& key) {
      child.around = &node;
      isSettled &= child.keys == Node::AllSettled;
      inherits |= child.inheritance.isAhead;
      if (key && !std::exchange(facts.hasObjects, true)) objectKeys_.insert(entry.hash);
    });
  }
  if (inherits)
    for (auto n = &node; n && !n->inheritance.isAhead; n = n->around) n->inheritance.isAhead = true;
  node.keys = !areKeysSettled ? Node::Open : isSettled ? Node::AllSettled : Node::Settled;
}
Variants::Facts& Variants::factsAbout(const HashedList::Entry& entry) {
  return facts_.about(entry.key, [&](const Object& key) {
    keys_.insert(entry.hash);
    auto text = textOf(key);
    hasImports_ |= text == QWCascadingTreeImport;
    bool isSettled =
        !aliasOf(key) && isForDevice(key) == No && !isForSystem(key) && (!isGroup(key) || isInNormalForm(text));
    return Facts{isSettled, text == QWCascadingTreeInherits};
  });
}
bool Variants::isSettled(const HashedList::Entry& entry) {
  return factsAbout(entry).isSettled && (!is<NSString>(entry.value) || !aliasOf(entry.value));
}
Variants::Entries Variants::unsettled(const Node& node) {
  Entries entries;
  for (auto& entry : node.ownEntries())
    if (!isSettled(entry)) entries.push_back(entry);
  return entries;
}

// ---- aliases

const Object& Variants::aliasOf(const Object& text) {
  static const auto& none = *new Object;
  if (!aliasNames_.mayHold(textOf(text))) return none;
  return knownAliases_.about(text, [&](const Object& text) { return aliases_->objectForKey(text); });
}
void Variants::makeAllAliases(Node& node, const Entries& open) {
  auto& entries = node.ownEntries();
  for (auto& [key, former, hash] : open) {
    auto value = entries.find(key, hash)->value;  // an alias may have replaced it
    auto name = key;
    if (auto other = aliasOf(key)) {
      entries.remove(entries.find(key, hash));
      entries.set(name = other, value);
    }
    if (auto other = is<NSString>(value) ? aliasOf(value) : Object()) entries.set(name, other);
  }
}

// ---- variants

// Entries of a variant that applies replace those of the node.
template <class Settle>
void Variants::merge(const Object& value, Node& node, Settle settle) {
  auto variant = Node::in(value);
  if (!variant) return;
  settle(*variant);
  for (auto& entry : variant->ownEntries()) node.ownEntries().set(entry.key, entry.value, entry.hash);
}

// Does the selector with the device's present values read like the selector itself?
static bool fitsDevice(std::string_view selector) {
  auto format = make<QWCascadingTreeItemFormat>(std::string(selector));
  return format->format()->utf8() == format->formatForObjectPropertyNameClassName(
                                         UIDevice::currentDevice(), QWCascadingTreeDevice, QWCascadingTreeDevice);
}
Variants::Variant Variants::isForDevice(const Object& key) {
  if (textOf(key).find(QWCascadingTreeDevice) == Key::npos) return No;
  return devices_.about(key, [](const Object& key) {
    Variant variant = No;
    eachPart(textOf(key), ',', [&](std::string_view member) {
      member = trimmed(member);
      if (variant != Fit && member.starts_with(QWCascadingTreeDevice)) variant = fitsDevice(member) ? Fit : Unfit;
    });
    return variant;
  });
}
void Variants::makeAllPlatformSpecific(Node& node, const Entries& open) {
  for (auto& [key, value, hash] : open) {
    auto variant = isForDevice(key);
    if (variant == No) continue;
    node.ownEntries().remove(node.ownEntries().find(key, hash));
    if (variant == Fit)
      merge(value, node, [&](Node& variant) {
        makeAllAliases(variant, unsettled(variant));
        makeAllPlatformSpecific(variant, unsettled(variant));
      });
  }
}

static bool fitsOSVersion(Key sign, float version) {
  float running = QWOSVersion()->floatValue();
  return sign == "<"    ? running < version
         : sign == "<=" ? running <= version
         : sign == ">"  ? running > version
         : sign == ">=" ? running >= version
         : sign == "!=" ? running != version
                        : (sign == "=" || sign == "==") && running == version;
}
void Variants::makeAllOSVersionSpecific(Node& node, const Entries& open) {
  for (auto& [key, value, hash] : open) {
    if (!isForSystem(key)) continue;
    node.ownEntries().remove(node.ownEntries().find(key, hash));

    std::string condition(trimmed(textOf(key)));  // @ios >= 7.0
    std::replace(condition.begin(), condition.end(), '\t', ' ');
    std::vector<std::string_view> parts;
    eachPart(condition, ' ', [&](std::string_view part) { parts.push_back(part); });
    if (parts.size() != 3)
      NSLog("Invalid syntax for os version selector : %@", key);
    else if (fitsOSVersion(parts[1], float(leadingDecimal(parts[2]))))
      merge(value, node, [&](Node& variant) { makeAllOSVersionSpecific(variant, unsettled(variant)); });
  }
}

// ---- groups

// Each selector of a group such as "UILabel, UIButton[ tag = 3 ]" gets an entry of its own, in its normal form. They
// replace what stands under the selector itself.
void Variants::separateGroup(const HashedList::Entry& group, Node& node, HashedList& separated) {
  bool isFull = false;
  eachPart(textOf(group.key), ',', [&](std::string_view member) {
    if (isFull || trimmed(member).empty()) return;
    auto selector = QWCascadingTreeItemFormat::normalizeFormat(member);
    isFull = !growth_.takes(group.value);
    if (isFull) return NSLog("QWCascadingTree - '%@' is left out: the tree would grow beyond any use", selector);
    separated.set(selector, node.copyForChild(group.value));
  });
}
void Variants::separateGroups(Node& node, const Entries&) {
  HashedList separated;
  for (auto& entry : node.ownEntries())
    if (Node::in(entry.value) && isGroup(entry.key) && !isInNormalForm(textOf(entry.key)))
      separateGroup(entry, node, separated);
    else if (!separated.find(entry.key, entry.hash))
      separated.set(entry.key, entry.value, entry.hash);
  node.ownEntries() = std::move(separated);
}

// ---- names

bool Variants::mayName(const Object& text) {
  return names_.about(text, [&](const Object& text) {
    auto path = textOf(text);
    auto first = path.substr(0, path.find('.'));
    return keys_.count(hashOf(first)) || QWCascadingTreeItemFormat::mayBeNormalized(path);
  });
}

void Variants::noteNames(Node& node) {
  for (auto& entry : node.ownEntries())
    if (is<NSString>(entry.value) && mayName(entry.value)) return node.markNames();
}
void Variants::noteNamesWithin(Node& node) {
  noteNames(node);
  node.eachChild([&](Node& child, const Object&) { noteNamesWithin(child); });
}

// ---- transformers

static bool isOffered(Key key) {
  return !key.starts_with('@') ||
         (key != QWCascadingTreeInherits && key != QWCascadingTreeImport && key != QWCascadingTreeDevice);
}
static const QWCascadingTreeTransformer& transformerIn(const Object& object) {
  return static_cast<QWCascadingTreeTransformer&>(*object.root());
}
bool Variants::mayBeWanted(const HashedList::Entry& entry) {
  return wantedKeys_.about(entry.key, [&](const Object& key) {
    auto mayAccept = [&](const Object& transformer) {
      return transformerIn(transformer).mayAccept(textOf(key), objectKeys_.count(entry.hash));
    };
    return isOffered(textOf(key)) && std::any_of(transformers_.begin(), transformers_.end(), mayAccept);
  });
}
// Does any of them accept something here?
bool Variants::isWanted(Node& node, Key nodeKey) {
  for (auto& entry : node.ownEntries())
    if (mayBeWanted(entry))
      for (auto& transformer : transformers_)
        if (transformerIn(transformer).accepts(nodeKey, node, textOf(entry.key), entry.value)) return true;
  return false;
}

bool Variants::makeAllTransform(Node& node, Key nodeKey) {
  if (!isWanted(node, nodeKey)) return false;
  for (auto& [key, former, hash] : node.snapshot())
    if (auto value = node.ownValue(textOf(key)); value && isOffered(textOf(key)))  // it may have gone under way
      for (auto& transformer : transformers_) transformerIn(transformer).transform(nodeKey, node, textOf(key), value);
  return true;
}
void Variants::makeAllTransformRecursively(Node& root) {
  auto known = keys_.size();
  transformWithin(root, "", false);
  if (keys_.size() == known) return;
  names_ = {};  // the texts before may name what has come since
  noteNamesWithin(root);
}
void Variants::transformWithin(Node& node, Key nodeKey, bool isChanged) {
  isChanged |= makeAllTransform(node, nodeKey);
  if (isChanged) {
    auto known = objectKeys_.size();
    node.takeIn();
    enter(node);
    if (objectKeys_.size() != known) wantedKeys_ = {};
  }
  noteNames(node);
  node.eachChild([&](Node& child, const Object& key) { transformWithin(child, textOf(key), isChanged); });
}
