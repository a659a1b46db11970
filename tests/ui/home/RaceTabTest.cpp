// The race tab: case slots, the news button and the leagues.
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/Copy/Tooltip.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserNewsData.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/home/Header.h"
#include "ui/home/NewsWidgets.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;
using namespace world;

namespace {
// Opens the real home screen for a signed-in player, presses its buttons by name and reads what
// the race tab then shows. Each test opens the screen through WholeHome first, because home is
// null until then. A league result has to be stored before the screen opens, whereas the news are
// awaited after it.
struct RaceTab : WholeHome {};
}  // namespace

TEST_F(RaceTab, AnEmptySlotExplainsHowToFillIt) {
  OpenWithoutPopups();
  Press("Slot3");
  // The tooltip is looked for among all visible labels, so the test doesn't depend on where it
  // appears.
  std::vector<std::string> visibleTexts;
  ForEachVisible([&](Graphic& graphic, const Box&) {
    if (const auto* label = dynamic_cast<TextLabel*>(&graphic)) visibleTexts.push_back(label->Text());
  });
  EXPECT_THAT(visibleTexts, testing::Contains(UICopy::Tooltip_Case_Slot_empty()->copy()));
}

// ---- news

TEST_F(RaceTab, UnreadNewsAreCountedBesideTheNewsButtons) {
  Open();
  const auto& news = Storage::User().NewsData().News();
  // Two articles are the minimum: reading one of two leaves a count of 1, so the badge stays on
  // and its number can be checked.
  ASSERT_TRUE(Await([&] { return news.size() > 1; }));
  const Ref<SceneObject> places[] = {home->object, UI::Header::Instance()->object};

  news.front()->MarkAsRead();
  for (auto& place : places) {
    EXPECT_TRUE(place->FindDescendant("NewsButton/Badge")->IsSwitchedOn()) << place->name;
    EXPECT_EQ(TextOf(place, "NewsButton/Badge/Count"), std::to_string(news.size() - 1)) << place->name;
  }
  for (auto& article : news) article->MarkAsRead();
  for (auto& place : places) EXPECT_FALSE(place->FindDescendant("NewsButton/Badge")->IsSwitchedOn()) << place->name;
}

TEST_F(RaceTab, AnArticleIsMarkedUntilItIsRead) {
  OpenWithoutPopups();
  Press("NewsButton");
  ASSERT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::News); }));
  Play(1);
  const auto isMarked = [&](size_t article) {  // article: its place in the list, from 0
    const auto entries = popups->CurrentPopup()->object->All<UI::Popups::NewsListItem>(Scope::Descendants);
    return entries.at(article)->object->FindDescendant("Unread")->IsActive();
  };
  EXPECT_TRUE(isMarked(0));
  EXPECT_TRUE(isMarked(1));

  Press("Item(Clone)");  // the first article
  // isMarked searches the current popup, so the article has to be left before the list is checked
  // again.
  PressEscape();
  Play(1);
  EXPECT_FALSE(isMarked(0));
  EXPECT_TRUE(isMarked(1));
}

// ---- leagues

TEST_F(RaceTab, TheListScrollsToANewLeague) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  // A win has led from the first league to the second.
  versus->GetInfo()->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 750}});
  // The numbers of both calls fit together: 750 points and a change of 100 give 850.
  versus->GetInfo()->UpdateRaceEndVersusData(Value::Map{{"league", versus->leagues[1]->id}, {"score", 850}, {"change", 100}});
  Open();
  UIPopupManager::CloseAllActivePopups();
  const auto shownLeague = [&] {
    const auto card = home->object->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants)->GetCurrentVersusLeagueItem();
    return TextOf(card->object, "LeagueIndex");
  };
  // Without this check, a panel that starts at the new league would pass too.
  EXPECT_EQ(shownLeague(), "League 01");
  Play(9);  // the player sees the new points and the prize first
  EXPECT_EQ(shownLeague(), "League 02");
}
