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

  // Returns what the card then shows.
  std::string ShowReward(Row<DRewardable> reward, int amount) {
    card->Bind(MakeShared<UI::RewardItemData>(UI::RewardItemData{reward, amount}));
    world::Play(1);
    return Shown(card->object);
  }
  // Checks the colour of background and border. color: its name with a leading space, such as " violet"; "" for grey
  void ExpectColor(const std::string& color) const {
    for (const char* part : {"Background", "Border"})
      EXPECT_EQ(ColorSuffix(card->object->FindDescendant(part)->Get<Image>()->GetColor()), color) << part;
  }
};

TEST_F(RewardCards, ACarHasTheColorOfItsRarity) {
  EXPECT_EQ(ShowReward(Data_Cars::car().gtx().Get(), /*amount=*/3),
      "Garage/common_carType_muscle violet | Muscle violet | Garage/card_rarityBadge_epic | "
      "Garage/manufacturerLogo_Plymouth | GTX | Epic violet | x3");
  ExpectColor(" violet");
  EXPECT_EQ(ShowReward(Data_Cars::car().civic().Get(), /*amount=*/1),
      "Garage/common_carType_street | Street | Garage/card_rarityBadge_common | Garage/manufacturerLogo_Honda | CIVIC EJ1 | "
      "Common");
  ExpectColor("");
}

TEST_F(RewardCards, ACurrencyHasItsAmountInPlaceOfAName) {
  EXPECT_EQ(ShowReward(Data_Common::CurrencyRewards().Cash().Get(), /*amount=*/12500), "icon/cash | 12,500 | Cash green");
  ExpectColor(" green");
  EXPECT_EQ(ShowReward(Data_Common::CurrencyRewards().Gold().Get(), /*amount=*/40), "icon/gold | 40 | Gold yellow");
  ExpectColor(" yellow");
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
