#include "engine/core/Frame.h"
#include "profile/UnbiasedTime.h"
#include "profile/UserStoreData.h"
#include "tests/ui/framework/Interface.h"
#include "ui/store/HomeStoreModule.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreOfferPackScrollItem.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace UI::Store;

namespace {

// The tab of a new player on the game's own server.
struct StoreTab : Interface {
  Ref<HomeStoreModule> tab;
  Ref<PanelScroller> list;
  StoreTab() {
    SignIn();
    Go(UIScreenType::Home);
    tab = Templates::Make("home/HomeStoreModule", screens->Canvas()->object)->Get<HomeStoreModule>();
    list = tab->object->Get<PanelScroller>();
  }
  void Open() { tab->SetVisible(true, true), world::Play(.5); }
  bool Shows(const char* part) { return tab->object->Nearest(part)->IsActive(); }
  static UserStoreData& Store() { return Storage::User().StoreData(); }
};

TEST_F(StoreTab, HasASectionForAllThatIsSold) {
  Open();
  EXPECT_EQ(list->ItemsOf<StoreCaseScrollItem>().size(), Store().Cases().size());
  EXPECT_EQ(tab->object->Nearest("GoldPackHolder")->Children().size(), 3u);
  EXPECT_EQ(tab->object->Nearest("GoldPackTwoHolder")->Children().size(), 3u);
  EXPECT_EQ(list->ItemsOf<StoreCardScrollItem>().size(), Store().Cards().empty() ? 0 : 3u);
  EXPECT_EQ(Shows("Cards"), !Store().Cards().empty());
  EXPECT_TRUE(Shows("GenericGroup"));
  EXPECT_FALSE(logged.Has("error"));
}

TEST_F(StoreTab, AnOfferBeginsWhenItIsSeenAndGoesWhenItIsOver) {
  EXPECT_TRUE(Store().HasNewOffers());
  Open();
  ASSERT_TRUE(Shows("SpecialOfferCommon"));
  EXPECT_FALSE(Store().HasNewOffers());
  const auto offer = list->ItemsOf<StoreOfferPackScrollItem>().at(0)->OfferData();
  EXPECT_TRUE(offer->IsAvailable());
  for (auto& item : list->ItemsOf<StoreOfferPackScrollItem>()) item->OfferData()->EndTime = UnbiasedTime::Now();
  tab->RefreshOfferPacks(), world::Frames(2);
  EXPECT_FALSE(Shows("SpecialGroupHolder")) << "its title goes too";
  EXPECT_TRUE(Shows("Gold"));
}

}  // namespace
