// Cards that show a reward, and their pictures for buttons and lists.
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/results/RewardCards.h"

using namespace engine;

namespace {

struct RewardCards : Interface {
  Ref<UI::RewardCardView2D> card = Create<UI::RewardCardView2D>("widgets/reward-card");

  // color: name of the card's colour with a leading space, such as " violet"; "" for grey
  void ExpectCard(Row<DRewardable> reward, int amount, const std::string& color, const std::string& shown) {
    card->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{reward, amount}));
    world::Play(1);
    EXPECT_EQ(Shown(card->object), shown);
    for (const char* part : {"Background", "Border"})
      EXPECT_EQ(ColorSuffix(card->object->FindDescendant(part)->Get<Image>()->GetColor()), color) << shown;
  }
};

TEST_F(RewardCards, DescribeACar) {
  ExpectCard(Data_Cars::car().gtx().Get(), 3, " violet",
      "Garage/common_carType_muscle violet | Muscle violet | Garage/card_rarityBadge_epic | "
      "Garage/manufacturerLogo_Plymouth | GTX | Epic violet | x3");
  ExpectCard(Data_Cars::car().civic().Get(), 1, "",
      "Garage/common_carType_street | Street | Garage/card_rarityBadge_common | Garage/manufacturerLogo_Honda | CIVIC EJ1 | "
      "Common");
}

TEST_F(RewardCards, DescribeACurrency) {
  ExpectCard(Data_Common::CurrencyRewards().Cash().Get(), 12500, " green", "icon/cash | 12,500 | Cash green");
  ExpectCard(Data_Common::CurrencyRewards().Gold().Get(), 40, " yellow", "icon/gold | 40 | Gold yellow");
}

// When the player has painted a car, the garage unloads the car's picture at once. If the picture is loaded again, it must stay
// loaded when its first user releases it.
TEST_F(RewardCards, APictureStaysLoadedForItsNewUser) {
  using Pictures = UI::RewardCardTextures;
  const Row<DRewardable> cash = Data_Common::CurrencyRewards().Cash().Get();
  Pictures::Load(cash);
  Pictures::UnloadImmediately(cash);
  const Ref<Texture> newPicture = Pictures::Load(cash);
  Pictures::Unload(cash);  // the first user releases its picture late
  Pictures::UnloadUnused();
  EXPECT_TRUE(newPicture);
}

}  // namespace
