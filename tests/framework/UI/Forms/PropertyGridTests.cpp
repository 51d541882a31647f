#include <gtest/gtest.h>

#include "framework/Classes/Foundation/Public/Document/Collection/QWArrayCollection.h"
#include "framework/Classes/Foundation/Public/Runtime/QWPropertyExtendedAttributes.h"
#include "framework/Classes/UI/Public/Table/Form/QWFormSection+PropertyGrid.h"
#include "framework/Classes/UI/Public/Table/Properties/QWNSObjectPropertyCellController.h"
#include "platform/Foundation/Time/NSDate.h"
#include "platform/Graphics/UIColor.h"
#include "platform/Graphics/UIFont.h"
#include "tests/Log.h"

namespace {

class Reel : public NSObject {
  OBJECT(Reel, NSObject)
  PROPERTY(Ref<NSDate>, shot, setShot)
  PROPERTY(Ref<UIFont>, font, setFont)
  PROPERTY(Ref<UIImage>, still, setStill)
  PROPERTY(Ref<QWArrayCollection>, scenes, setScenes)
  PROPERTY(Object, owner, setOwner)
  PROPERTY(int, gauge, setGauge)
  void gaugeExtendedAttributes(QWPropertyExtendedAttributes& attributes) {
    attributes.setValuesAndLabels(dictionaryOf({{"16 mm", box(16)}, {"35 mm", box(35)}}));
  }
  OPERATION("gaugeExtendedAttributes:", gaugeExtendedAttributes)
  PROPERTY(int, secret, setSecret)
  void secretExtendedAttributes(QWPropertyExtendedAttributes& attributes) { attributes.setEditable(false); }
  OPERATION("secretExtendedAttributes:", secretExtendedAttributes)
  PROPERTY(Selector, action, setAction)
};
IMPLEMENT(Reel)

std::string rowsOf(const Ref<QWFormSection>& section) {
  std::string rows;
  for (auto all = section->cellControllers(); auto& each : all) {
    auto row = as<QWTableViewCellController>(each);
    auto property = as<QWProperty>(row->value());
    rows += (property ? property->name()->utf8() : "-") + ":" + row->isa().name() + " ";
  }
  return rows;
}

TEST(PropertyGrid, CreatesARowForEachType) {
  auto reel = make<Reel>();
  auto names = arrayOf("gauge", "shot", "still", "scenes", "secret", "action", "nothing", "gage", "owner.gauge");
  Log log;
  EXPECT_EQ(rowsOf(sectionWithObjectPropertiesHeaderTitle(reel, names, "Reel")),
            "gauge:QWOptionPropertyCellController shot:QWNSDatePropertyCellController "
            "still:QWUIImagePropertyCellController scenes:QWNSObjectPropertyCellController ");
  EXPECT_EQ(log.lines, (std::vector<std::string>{"'nothing' is no property of Reel.",
                                                 "'gage' is no property of Reel. Is 'gauge' meant?"}));
  reel->setFont(UIFont::systemFontOfSize(12));
  auto fonts = sectionWithObjectPropertyFilterHeaderTitle(reel, "FONT", "");
  ASSERT_EQ(fonts->count(), 1u);
  EXPECT_TRUE(as<QWTableViewCellController>(fonts->cellControllers()[0])->detailText()->hasSuffix(" [12]"));
}

TEST(PropertyGrid, AlsoListsTheEntriesOfADictionary) {
  auto entries = dictionaryOf({{"Name", make<NSDate>()}, {"age", box(7)}});
  EXPECT_EQ(sectionWithObjectPropertyFilterHeaderTitle(entries, "NA", "")->count(), 1u);
  EXPECT_TRUE(rowsOf(sectionWithObjectHeaderTitle(make<Reel>(), "")).starts_with("gauge:"))
      << "the properties are sorted by their names";
}

TEST(PropertyGrid, IsEmptyWithoutAnObject) {
  EXPECT_FALSE(sectionWithObjectHeaderTitle(Object(), "Director")->count());
  EXPECT_FALSE(sectionWithObjectPropertiesHeaderTitle(Object(), arrayOf("name"), "Director")->count());
  EXPECT_FALSE(sectionWithObjectPropertiesHeaderTitle(make<Reel>(), Array(), "Film")->count());
}

TEST(ObjectRows, AreUpdatedWithTheirProperty) {
  auto reel = make<Reel>();
  auto row = [&](const char* name) {
    auto controller = make<QWNSObjectPropertyCellController>();
    controller->setValue(make<QWProperty>(reel, name));
    return controller;
  };
  auto owner = row("owner"), scenes = row("scenes");
  EXPECT_EQ(owner->detailText()->utf8(), "nil");
  EXPECT_EQ(owner->flags(), QWItemViewFlagNone);
  reel->setOwner(UIColor::redColor());
  EXPECT_TRUE(owner->detailText()->hasPrefix("UIColor <"));
  EXPECT_EQ(owner->flags(), QWItemViewFlagSelectable);
  reel->setScenes(make<QWArrayCollection>());
  reel->scenes()->addObjectsFromArray(arrayOf("a", "b"));
  EXPECT_EQ(scenes->detailText()->utf8(), "2");
  reel->setOwner(arrayOf(1, 2, 3));
  EXPECT_EQ(owner->detailText()->utf8(), "3");
}

}  // namespace
