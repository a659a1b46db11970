/*
 * Follows products on sale through the list and the popups that sell them, and checks that the old
 * price returns when the sale ends. The tests write a sale straight into the player's store data,
 * then show the product and let time pass. Since list and popups read that data when they are
 * filled, the sale has to be set before they open or refresh. The last test checks instead that an
 * answer from the server replaces an outdated price.
 */
#include <functional>
#include "core/UnbiasedTime.h"
#include "tests/ui/store/StoreTab.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/store/ConfirmStorePurchasePopup.h"
#include "ui/store/SalePopup.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace world;
using namespace UI::Store;

// Puts the item on sale for the given number of seconds: it costs 80 instead of 100 gold.
static void PutOnSale(StoreItemData& item, int seconds) {
  item.Cost = {eCurrencyType::Gold, 80};
  // The figures have to agree: 20% off 100 leaves the 80 above. Cost is what the buyer pays now,
  // and OriginalCost is what returns when the sale ends.
  item.Sale = StoreSaleData{
      .Percentage = 20, .OriginalCost = 100, .StartTime = 0, .EndTime = UnbiasedTime::Now() + seconds * Clock::TicksPerSecond};
}

TEST_F(StoreTab, ASaleThatEndsWhileShownRestoresThePrice) {
  const auto pack = Store().Cash().at(0);
  PutOnSale(*pack, /*seconds=*/2);
  Open();
  const Ref<SceneObject> entry = list->ItemsOf<StoreCashScrollItem>().at(0)->object;
  // Looks the label up at each call, so the same lambda can be used for the first check and for
  // polling.
  const auto price = [&] { return entry->FindDescendant("LabelCost")->Get<TextLabel>()->Text(); };
  EXPECT_EQ(price(), "80");
  EXPECT_TRUE(entry->FindDescendant("SaleContainer")->IsActive());
  EXPECT_EQ(entry->FindDescendant("SaleOriginalCost")->Get<TextLabel>()->Text(), "100");
  // Opening the tab took half a second of the 2 s, so the sale was still on for the checks above
  // and ends about 1.5 s later.
  EXPECT_TRUE(Await([&] { return price() == "100"; }));
  EXPECT_FALSE(entry->FindDescendant("SaleContainer")->IsActive());
  // The end of the sale has to reach the product itself and not just its label, or a buyer would
  // still be charged 80.
  EXPECT_FALSE(pack->HasSale());
  EXPECT_EQ(pack->Cost.Value, 100);
}

// Opens the popup that sells the item, and expects the price of the sale until the sale ends.
static void ExpectSaleToEndInPopup(StoreItemData& item, const std::function<void()>& openPopup) {
  PutOnSale(item, /*seconds=*/3);
  // Runs after the sale was set, so that the popup is filled with the reduced price. After the
  // second played below, 2 of the 3 s remain.
  openPopup();
  Play(1);
  const Ref<SceneObject> popup = UIPopupManager::Instance()->CurrentPopup()->object;
  const auto price = [&] { return popup->FindDescendant("LabelCost")->Get<TextLabel>()->Text(); };
  EXPECT_EQ(price(), "80");
  EXPECT_TRUE(Await([&] { return price() == "100"; }));
  EXPECT_FALSE(popup->FindDescendant("SaleContainer")->IsActive());
}

TEST_F(StoreTab, ASaleOfACaseCanEndDuringThePurchase) {
  const auto sold = Store().Cases().at(0);
  ExpectSaleToEndInPopup(*sold, [&] { UI::Popups::CaseContentPopup::ShowCaseContentPopup(sold); });
}

TEST_F(StoreTab, ASaleOfCashCanEndDuringThePurchase) {
  // The popup for cash is opened from an entry of the list, so the tab has to be open first. The
  // popup for a case takes the product directly.
  Open();
  ExpectSaleToEndInPopup(*Store().Cash().at(0), [&] {
    list->ForceRefreshData();  // the list still shows the price without the sale, and the popup copies its entry
    UI::Popups::ConfirmStorePurchasePopup::ShowConfirmStorePurchasePopup(list->ItemsOf<StoreCashScrollItem>().at(0));
  });
}

TEST_F(StoreTab, ACaseInTheSalePopupIsSoldAtItsDiscount) {
  const auto sold = Store().Cases().at(0);
  // An hour, so that the sale can't end during the test.
  PutOnSale(*sold, /*seconds=*/3600);
  const auto popup = UI::Popups::SalePopup::ShowSalePopup({sold}, {});
  Play(1);
  popup->object->Get<StoreScrollItem>(Scope::Descendants)->Button()->onClick();
  // The code below reads whichever popup is on top, so it makes sense only if the press has opened
  // the one for the case.
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::CaseContent));
  const Ref<SceneObject> price = popups->CurrentPopup()->object->FindDescendant("ConfirmPurchaseButton");
  for (const auto& [label, text] : {std::pair("SaleOriginalCost", "100"), {"SaleBannerLabel", "20%"}}) {
    const Ref<TextLabel> saleLabel = price->FindDescendant(label)->Get<TextLabel>();
    EXPECT_TRUE(saleLabel->object->IsActive()) << label;
    EXPECT_THAT(saleLabel->Text(), testing::HasSubstr(text));
  }
}

// The server's answer with the new cards contains the prices of all products.
TEST_F(StoreTab, RefreshingTheCardsAlsoUpdatesPrices) {
  StockCards();
  const auto pack = Store().Cash().at(0);
  constexpr int outdatedPrice = 9999;
  // Puts a wrong price into the local data and keeps the real one, which the server's answer has
  // to bring back.
  const int price = std::exchange(pack->Cost.Value, outdatedPrice);
  Open();
  // Starts from the list at each call, so it also sees a product that replaced the former one
  // after the refresh.
  const auto shownPrice = [&] { return list->ItemsOf<StoreCashScrollItem>().at(0)->ItemData()->Cost.Value; };
  EXPECT_EQ(shownPrice(), outdatedPrice);
  tab->OnCardsRefreshNow();
  EXPECT_TRUE(Await([&] { return shownPrice() == price; }));
  // Compares the product objects: the entry has to hold the card that the store holds now, not one
  // from before the refresh.
  EXPECT_EQ(list->ItemsOf<StoreCardScrollItem>().at(0)->ItemData(), Store().Cards().at(0));
}
