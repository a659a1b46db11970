/*
 * Checks the store's tab as a player meets it: its sections and texts, the info buttons, the
 * achievement for leaving without a purchase, offers that end, and scrolling. Most tests open the
 * tab alone, as the fixture builds it, while two load the real home screen around it. Data such as
 * cars, cards or the end of an offer is changed through the player's profile, before the tab opens
 * or before it is told to refresh. The scrolling tests share a fixture that has already opened the
 * tab and let it settle.
 */
#include "core/UnbiasedTime.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/services/external/CustomerSupport.h"
#include "tests/ui/store/StoreTab.h"
#include "toolkit/lists/ScrollRectNoMultiTouch.h"
#include "ui/cases/CaseContentPopup.h"
#include "ui/results/RewardCardTextures.h"
#include "ui/store/StoreCardScrollItem.h"
#include "ui/store/StoreOfferPackScrollItem.h"
#include "ui/store/StoreProductItems.h"

using namespace engine;
using namespace world;
using namespace UI::Store;

// ---- contents

TEST_F(StoreTab, HasASectionForEachKindOfProduct) {
  StockCards();
  Open();
  EXPECT_EQ(list->ItemsOf<StoreCaseScrollItem>().size(), Store().Cases().size());
  // The packs of gold stand in two rows.
  EXPECT_EQ(tab->object->FindDescendant("GoldPackHolder")->Children().size(), 3u);
  EXPECT_EQ(tab->object->FindDescendant("GoldPackTwoHolder")->Children().size(), 3u);
  // One car doesn't yield enough cards for three places, yet all three are listed: a place without
  // a card shows a hint.
  EXPECT_EQ(list->ItemsOf<StoreCardScrollItem>().size(), 3u);
  EXPECT_TRUE(Shows("Cards"));
  EXPECT_TRUE(Shows("GenericGroup"));  // the section with "Remove Ads"
  EXPECT_FALSE(logged.Has("error"));
}

TEST_F(StoreTab, HasNoSectionForCardsIfThePlayerHasNoCars) {
  // Makes sure that the new player really starts without cards. Otherwise the missing section
  // would say nothing about players without cars.
  ASSERT_TRUE(Store().Cards().empty());
  Open();
  EXPECT_TRUE(list->ItemsOf<StoreCardScrollItem>().empty());
  EXPECT_FALSE(Shows("Cards"));
}

TEST_F(StoreTab, EachEntryShowsItsContentsAndPrice) {
  StockCards();
  Open();
  std::map<std::string, std::vector<std::string>> textsByKind;  // texts of the first entry of each kind
  // A key that is already in the map isn't overwritten by emplace, so later entries of the same
  // kind are ignored.
  for (auto& item : list->ItemsOf<StoreScrollItem>()) textsByKind.emplace(item->object->name, Texts(item->object));
  // Other texts may be present too. If a kind is missing from the list, the map yields an empty
  // list of texts here, and the check fails.
  EXPECT_THAT(textsByKind["OfferPackCommon(Clone)"],
      testing::IsSupersetOf({"Starter Pack", "500", "5,000", "Rare Case", "x3 VALUE", "23H 59M", "$4.99"}));
  EXPECT_THAT(textsByKind["RemoveAds(Clone)"], testing::IsSupersetOf({"Remove Ads", "$2.99"}));
  EXPECT_THAT(textsByKind["StoreCard(Clone)"], testing::IsSupersetOf({"CIVIC EJ1", "x5", "0/5"}));
  EXPECT_THAT(textsByKind["StoreCase(Clone)"], testing::IsSupersetOf({"Rare Case", "200"}));  // the case is on sale on some days
  // Stricter than its neighbours: a pack of gold has to show just these three texts, in this
  // order.
  EXPECT_THAT(textsByKind["GoldPack(Clone)"], testing::ElementsAre("Loose Change", "80", "$0.99"));
  EXPECT_THAT(textsByKind["CashPack(Clone)"], testing::IsSupersetOf({"Stash", "1,000", "60"}));
}

TEST_F(StoreTab, EachCaseHasTheBackgroundOfItsRarity) {
  Open();
  for (auto& sold : list->ItemsOf<StoreCaseScrollItem>()) {
    const std::string& rarity = sold->ItemData()->Case->caseName->id;
    // The names are std::string because the line below appends to them, which two plain character
    // pointers wouldn't allow.
    for (const std::string background : {"Rare", "Epic", "Legendary"})
      EXPECT_EQ(sold->object->FindDescendant(background + "Background")->IsActive(), background == rarity) << rarity;
  }
}

TEST_F(StoreTab, FollowsAChangeOfLanguageAtOnce) {
  Open();
  const Ref<TextLabel> title = tab->object->FindDescendant("CaseDividerHolder")->Get<TextLabel>(Scope::Descendants);
  const Row<DRewardable> car = Data_Cars::car().civic().Get();
  // This reference doesn't keep the picture alive. It turns null when the picture is dropped, and
  // the last check relies on that.
  const Ref<Texture> card = UI::RewardCardTextures::Load(car);
  // Has to be a copy, as the label's text changes with the language.
  const std::string englishTitle = title->Text();
  DCopy::SetLanguage(DCopy::eLanguage::de);
  UIScreenManager::Instance()->ChangeOfLanguage();
  EXPECT_NE(title->Text(), englishTitle);
  UI::RewardCardTextures::Load(car);  // drops pictures in another language
  EXPECT_FALSE(card) << "the card's picture contains text in the old language";
}

TEST_F(StoreTab, InfoButtonsOpenTheirSupportArticles) {
  // Records which article was asked for instead of showing it.
  struct Support : CustomerSupport {
    std::string openedArticle;
    void Open(const std::string& article, const std::string&, const Value&) override { openedArticle = article; }
  };
  const auto support = std::make_shared<Support>();
  // Has to be in place before a button is pressed, as the presses below are observed through it.
  CustomerSupport::SetInstance(support);

  GoToRealHome()->FindDescendant("CaseDividerHolder")->FindDescendant("InfoButton")->Get<KovraButton>()->Press();
  constexpr const char* articleAboutCases = "88";
  EXPECT_EQ(support->openedArticle, articleAboutCases);

  const auto sold = Store().Cases().at(1);
  UI::Popups::CaseContentPopup::ShowCaseContentPopup(sold)->object->FindDescendant("InfoButton")->Get<KovraButton>()->Press();
  // The popup's button leads to an article that belongs to the case, unlike the one in the store's
  // heading.
  EXPECT_EQ(support->openedArticle, sold->Data->supportArticle);
}

// Goes from the given screen to the store and leaves it without a purchase. Returns whether that unlocked the achievement for it.
static bool IsVisitRewarded(StoreTab& store, UIScreenType previousScreen) {
  // The screen visited before the home screen decides the outcome, so the route is part of the
  // test: from Startup the visit earns the achievement, from Rewards it doesn't.
  Interface::Go(previousScreen);
  Interface::Go(UIScreenType::Home);
  store.Open();
  store.tab->SetVisible(false, Transition::Instant);
  return Data_Common::Achievements().shopNoBuy()->IsUnlocked();
}

TEST_F(StoreTab, LeavingWithoutAPurchaseUnlocksAnAchievement) { EXPECT_TRUE(IsVisitRewarded(*this, UIScreenType::Startup)); }

// Nothing is bought here. Coming from the screen with the rewards is what marks the visit as the
// end of a purchase.
TEST_F(StoreTab, AfterTheRewardsOfAPurchasedCaseThereIsNoAchievement) {
  EXPECT_FALSE(IsVisitRewarded(*this, UIScreenType::Rewards));
}

// ---- offers

TEST_F(StoreTab, AnOfferStartsWhenItIsSeen) {
  EXPECT_TRUE(Store().HasNewOffers());
  Open();
  ASSERT_TRUE(Shows("SpecialOfferCommon"));
  // Opening the tab is what made the offers count as seen, since nothing else happened after the
  // first check.
  EXPECT_FALSE(Store().HasNewOffers());
  EXPECT_TRUE(list->ItemsOf<StoreOfferPackScrollItem>().at(0)->OfferData()->IsAvailable());
}

TEST_F(StoreTab, TheSectionOfOffersDisappearsWithTheLastOffer) {
  Open();
  ASSERT_TRUE(Shows("SpecialGroupHolder"));
  const int64_t now = UnbiasedTime::Now();
  // An offer that ends at this very moment already counts as over, so all of them are gone at the
  // next refresh.
  for (auto& item : list->ItemsOf<StoreOfferPackScrollItem>()) item->OfferData()->EndTime = now;
  tab->RefreshOfferPacks();
  Frames(2);
  EXPECT_FALSE(Shows("SpecialGroupHolder")) << "the heading stays without offers";
  // Shows that just the section of offers has gone, and not the contents of the whole tab.
  EXPECT_TRUE(Shows("Gold"));
}

TEST_F(StoreTab, AnOfferThatEndsWhileShownDisappears) {
  const auto offer = GoToRealHome()->Get<StoreOfferPackScrollItem>(Scope::Descendants);
  // If there were no offer to begin with, the wait below would succeed at once and prove nothing.
  ASSERT_TRUE(offer);
  // One tick past the end is enough, and no refresh is requested: the entry has to notice the time
  // by itself.
  SetTime(offer->OfferData()->EndTime + 1);
  EXPECT_TRUE(Await([&] { return !offer; }));
}

// ---- scrolling

namespace {
// The open store, in which the last offer is fully visible.
struct StoreScrolling : StoreTab {
  Ref<ScrollRectNoMultiTouch> scroll;
  Ref<StoreOfferPackScrollItem> offer;
  StoreScrolling() {
    Open();
    scroll = tab->object->Get<ScrollRectNoMultiTouch>(Scope::Descendants);
    offer = list->ItemsOf<StoreOfferPackScrollItem>().back();
    Play(3);  // until the store has scrolled to the new offers
  }
  // The point is given in the rectangle's own coordinates. It is converted to the screen's, in
  // which the viewport is tested.
  bool IsVisible(const engine::RectTransform& rect, Vector2 point) const {
    return scroll->Viewport().Covers(rect.ToScreen()(point));
  }
  bool IsOfferFullyVisible() const {
    // Two opposite corners are enough for an upright box. Each is moved inwards by 1 unit, so a
    // corner that sticks out by 0.4 still counts as visible.
    const Box all = offer->rect.Rect();
    constexpr Vector2 tolerance(1);  // units, for rounding
    return IsVisible(offer->rect, all.min + tolerance) && IsVisible(offer->rect, all.max - tolerance);
  }
};
}  // namespace

TEST_F(StoreScrolling, DoesNotMoveIfTheOfferIsVisible) {
  ASSERT_TRUE(IsOfferFullyVisible());
  const Vector2 before = scroll->Content()->AnchoredPosition();
  list->FocusOnItem(offer);
  Play(3);
  EXPECT_LT(Distance(scroll->Content()->AnchoredPosition(), before), 2);
}

TEST_F(StoreScrolling, ReturnsToAnOfferBeforeItIsHighlighted) {
  // Flings the list away from the offer. The assertion below makes sure that it went far enough
  // for the return to mean something.
  scroll->SetVelocity({0, 5000});
  Play(3);
  ASSERT_FALSE(IsOfferFullyVisible());
  // Remains empty if the list never reports its arrival. An empty value doesn't equal true, so the
  // last check then fails as well.
  std::optional<bool> wasVisibleOnArrival;
  const Callback<> onArrived(tab.Get(), [&] { wasVisibleOnArrival = IsVisible(offer->rect, offer->rect.Rect().Center()); });
  list->FocusOnItem(offer, {.onArrived = onArrived});
  Play(3);
  EXPECT_TRUE(IsOfferFullyVisible());
  EXPECT_EQ(wasVisibleOnArrival, true) << "the highlight would play out of sight";
}

TEST_F(StoreScrolling, ShowsTheSameSectionWhenTheDeviceIsTurned) {
  list->FocusOnItem(list->ItemsOf<StoreGoldScrollItem>().front());
  Play(3);
  // The list isn't focused again inside the loop, so the store itself has to keep its section in
  // view through both turns.
  for (const bool isPortrait : {false, true}) {
    SetPortrait(isPortrait);
    Play(1);
    const engine::RectTransform& title = *RectOf(tab->object->FindDescendant("GoldDividerHolder"));
    EXPECT_TRUE(IsVisible(title, title.Rect().Center())) << (isPortrait ? "portrait" : "landscape");
  }
}

TEST_F(StoreTab, DoesNotScrollIfOnlyTheBorderOfAnOfferIsCutOff) {
  // The size has to be set before the tab opens. That rules out StoreScrolling, whose constructor
  // already opens it.
  Screen::SetDeviceSize(1280, 720);
  Play(.5);
  Open();
  const auto scroll = tab->object->Get<ScrollRectNoMultiTouch>(Scope::Descendants);
  list->FocusOnItem(list->ItemsOf<StoreOfferPackScrollItem>().back());
  Play(3);
  // Only x is checked. It may differ from the start by at most 1 unit, although the list was asked
  // to focus on the last offer.
  EXPECT_NEAR(scroll->Content()->AnchoredPosition().x, 0, 1);
}
