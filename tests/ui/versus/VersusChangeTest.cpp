#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/meta/missions/MissionData.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/versus/RaceListVersusPagination.h"
#include "ui/versus/RaceListVersusPanel.h"
#include "ui/versus/VersusEnvironmentManager.h"
#include "ui/versus/VersusLeaguesPopup.h"
#include "ui/versus/VersusLoadingModule.h"
#include "ui/versus/VersusPopup.h"
#include "ui/versus/VersusTierIcon.h"

using namespace engine;

// The result of a versus race is animated once, leads to the player's current league, and leaves the input unlocked.
struct VersusChange : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Shared<VersusInfo> info = MakeShared<VersusInfo>(versus);
  VersusChange() { Storage::User().ProgressData().AddEventInfo(info); }

  void EndRace(int before, int after) {
    const auto at = [&](int score, Value::Map more) {
      more["league"] = versus->GetLeagueByScore(score)->id;
      more["score"] = score;
      return Value(std::move(more));
    };
    info->ParseServerData(at(before, {}));
    info->UpdateRaceEndVersusData(at(after, {{"change", after - before}}));
  }
  static std::string Text(Ref<SceneObject> in, const char* name) { return in->FindDescendant(name)->Get<TextLabel>()->Text(); }
};

TEST_F(VersusChange, InThePopup) {
  struct {
    int before, after;
    const char *points, *next, *league;
  } races[] = {{100, 200, "200", "800+", "League 01"}, {750, 850, "850", "1600+", "League 02"},
      {810, 785, "785", "800+", "League 01"}, {99950, 100050, "100,050", "-", "League 10"}};
  for (auto& race : races) {
    EndRace(race.before, race.after);
    const auto popup = UI::Popups::VersusPopup::ShowVersusPopup(versus, info, {});
    ASSERT_TRUE(popup);
    EXPECT_EQ(Text(popup->object, "PlayerPointsLabel"), StringHelpers::FormatValueCommas(race.before));
    world::Play(9);
    EXPECT_EQ(Text(popup->object, "PlayerPointsLabel"), race.points);
    EXPECT_EQ(Text(popup->object, "RespectMaxLabel"), race.next);
    EXPECT_EQ(popup->object->Get<ProgressBar>(Scope::Descendants)->GetValue(), float(race.after));
    EXPECT_EQ(Text(popup->object, "HeaderTagElement"), race.league);
    EXPECT_EQ(info->ScoreChange(), 0);
    EXPECT_FALSE(screens->IsInputLocked());
    const ScreenSnapshot after = TakeSnapshot(popup->object);
    popup->ClosePopup();
    world::Play(2);
    const auto anew = UI::Popups::VersusPopup::ShowVersusPopup(versus, info, {});
    world::Play(1);
    EXPECT_EQ(after.DifferencesFrom(TakeSnapshot(anew->object)), "") << race.points;
    anew->ClosePopup();
    world::Play(1);
  }
}

TEST_F(VersusChange, OnTheCardOfThePreviousLeague) {
  EndRace(750, 850);
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  panel->Initialize();
  const auto left = panel->GetCurrentVersusLeagueItem();
  EXPECT_TRUE(left->IsPlayingChange());
  panel->ScrollToCurrentLeagueWithInt();  // as the race tab does when it opens
  EXPECT_EQ(panel->GetCurrentVersusLeagueItem(), left);
  world::Play(1);
  EXPECT_TRUE(screens->IsInputLocked());
  list->SetActive(false);  // the screen is deactivated during the animation
  EXPECT_FALSE(screens->IsInputLocked());
  list->SetActive(true);
  panel->Initialize();
  EXPECT_EQ(Text(panel->GetCurrentVersusLeagueItem()->object, "RespectLabel"), "850");
}

// Otherwise a press could leave the screen before the card shows the new standing.
TEST_F(VersusChange, LocksTheInputDuringAChangeOfLeague) {
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  for (const auto& [before, after] : {std::pair(750, 850), {810, 785}}) {
    EndRace(before, after);
    panel->Initialize();
    const auto left = panel->GetCurrentVersusLeagueItem();
    world::Frames(2);
    while (left->IsPlayingChange()) {
      ASSERT_TRUE(screens->IsInputLocked()) << after;
      world::Frames();
    }
    EXPECT_FALSE(screens->IsInputLocked());
  }
}

TEST_F(VersusChange, LeavesTheCardsAsIfTheyWereOpenedLater) {
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  for (const auto& [before, after] : {std::pair(100, 200), {200, 175}, {750, 850}, {810, 785}}) {
    EndRace(before, after);
    panel->Initialize();
    world::Play(10);
    panel->ScrollToCurrentLeague();  // as the home screen does then
    world::Play(2);
    const ScreenSnapshot changed = TakeSnapshot(panel->object);
    panel->Initialize();
    world::Play(2);
    EXPECT_EQ(changed.DifferencesFrom(TakeSnapshot(panel->object)), "") << after;
  }
}

TEST_F(VersusChange, ButtonsOpenTheLeaderboardAndAllLeagues) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 100}});
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  panel->Initialize();
  const auto popup = UI::Popups::VersusPopup::ShowVersusPopup(versus, info, {});
  const auto press = [&](Ref<SceneObject> in, const char* button) {
    in->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
    const UIPopupType opened = popups->CurrentPopup()->PopupType();
    UIPopupManager::CloseAllActivePopupsOfType(opened);
    world::Play(1);
    return opened;
  };
  for (const Ref<SceneObject> place : {popup->object, panel->GetCurrentVersusLeagueItem()->object})
    EXPECT_EQ(press(place, "LeaderboardButton"), UIPopupType::Leaderboard);
  EXPECT_EQ(press(popup->object, "LeaguesButton"), UIPopupType::Versus_Leagues);
  for (const char* button : {"TierButton", "PerksButton"})
    EXPECT_EQ(press(panel->GetCurrentVersusLeagueItem()->object, button), UIPopupType::Versus_Leagues);
}

TEST_F(VersusChange, CanBeSkippedWithATouch) {
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  for (const auto& [before, after] : {std::pair(100, 200), {200, 175}}) {
    EndRace(before, after);
    panel->Initialize();
    world::Play(.8);
    const auto card = panel->GetCurrentVersusLeagueItem();
    ASSERT_TRUE(card->IsPlayingChange());
    UI::Header::CurrencyShower(eCurrencyType::Cash, 100, {});
    Tap({540, 300});
    EXPECT_FALSE(card->IsPlayingChange() || screens->IsInputLocked()) << after;
    EXPECT_TRUE(UI::Header::AreCoinsFlying()) << "the cash isn't there yet";
    world::Play(3);  // and nothing continues afterwards
    EXPECT_EQ(Text(card->object, "RespectLabel"), std::to_string(after));
    EXPECT_EQ(card->object->FindDescendant("RespectProgress")->Get<ProgressBar>()->GetValue(), float(after));
  }
}

// Relegation, then promotion to a league whose prize was claimed long ago.
TEST_F(VersusChange, TheNewLeagueShowsTheCurrentPoints) {
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  for (auto& [before, after, shown] : {std::tuple{6010, 5985, "5,985"}, {5985, 6085, "6,085"}}) {
    EndRace(before, after);
    panel->Initialize();
    world::Play(9);
    panel->ScrollToCurrentLeague();  // as the race tab does then
    world::Play(2);
    EXPECT_EQ(Text(panel->GetCurrentVersusLeagueItem()->object, "RespectLabel"), shown);
  }
}

// The game was closed at the finish, so the server receives the result only when the player is home again.
TEST_F(VersusChange, ACardIsUpdatedWhenTheServerSendsANewScore) {
  EndRace(100, 100);
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  panel->Initialize();
  for (const int score : {200, 850}) {  // 850: in the next league
    info->ParseServerData(Value::Map{{"league", versus->GetLeagueByScore(score)->id}, {"score", score}});
    Storage::User().OnSessionStarted();
    world::Play(2);
    const auto card = panel->GetCurrentVersusLeagueItem();
    EXPECT_EQ(Text(card->object, "RespectLabel"), std::to_string(score));
    EXPECT_TRUE(card->RaceButton()->object->IsActive() && card->RaceButton()->IsInteractable()) << score;
  }
}

// The device is rotated while a popup covers the card.
TEST_F(VersusChange, IsAnimatedEvenIfTheCardWasRefreshedMeanwhile) {
  EndRace(750, 850);
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  const auto covers = UI::Popups::VersusEnterPopup::ShowTournamentEnterPopup(info, {});
  panel->Initialize();
  const auto left = panel->GetCurrentVersusLeagueItem();
  Screen::SetSize(1920, 1080);
  world::Play(1);
  EXPECT_EQ(panel->GetCurrentVersusLeagueItem(), left);
  EXPECT_EQ(Text(left->object, "RespectLabel"), "750");
  covers->ClosePopup();
  world::Play(9);
  EXPECT_EQ(info->ScoreChange(), 0);
  EXPECT_FALSE(left->RaceButton()->object->IsActive()) << "the league is mastered";
}

TEST_F(VersusChange, EachLossIsVisible) {
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  for (const int before : {300, 275}) {
    EndRace(before, before - 25);
    panel->Initialize();
    const auto lost = panel->GetCurrentVersusLeagueItem()->object->FindDescendant("RespectPointsLostLabel")->Get<TextLabel>();
    float clearest = 0;
    for (int frame = 0; frame < 400; ++frame) {
      world::Frames();
      if (lost->object->IsActive()) clearest = std::max(clearest, lost->Alpha());
    }
    EXPECT_GT(clearest, .9f) << before;
  }
}

TEST_F(VersusChange, BadgesOfLockedLeaguesKeepTheirOpacityAfterARotation) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 0}});
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include)->Initialize();
  const auto strengths = [&] {
    std::vector<float> all;
    for (auto& badge : list->All<VersusTierIcon>(Scope::Descendants))
      all.push_back(badge->object->FindDescendant("Icon")->Get<RawImage>()->Alpha());
    return all;
  };
  const auto before = strengths();
  EXPECT_GT(before.size(), 2u);
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    Screen::SetSize(width, height);
    world::Play(1);
    EXPECT_EQ(strengths(), before);
  }
}

TEST_F(VersusChange, CardsAndDotsShowThePlayersLeague) {
  bool isNew = false;
  Storage::User().GarageData().ParseCar("own civic", ReadJson(R"({"name": "civic"})"), isNew);
  info->ParseServerData(Value::Map{{"league", versus->leagues[1]->id}, {"score", versus->leagues[1]->pointsToReach + 80}});
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include)->Initialize();
  std::map<std::string, std::string> states;
  for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants))
    for (const char* part : {"LeagueMastered", "RaceButton", "UnlockInfo", "CarImage"})
      if (card->object->FindDescendant(part)->IsActive()) states[Text(card->object, "LeagueIndex")] += part;
  EXPECT_EQ(states["League 01"], "LeagueMastered");
  EXPECT_EQ(states["League 02"], "RaceButtonCarImage");
  EXPECT_EQ(states["League 03"], "UnlockInfo");
  std::string dots;  // below the cards
  for (auto& dot : list->All<UI::Home::RaceListVersusPaginationDot>(Scope::Descendants)) {
    const Color color = dot->object->FindDescendant("CommonBackground")->Get<Image>()->GetColor();
    if (dot->object->FindDescendant("LeagueContainer")->IsActive()) dots += "here ";
    else dots += color.b > color.r ? "blue " : "grey ";
  }
  EXPECT_THAT(dots, testing::StartsWith("blue here grey grey "));
  const auto here = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include)->GetCurrentVersusLeagueItem();
  EXPECT_EQ(here->object->FindDescendant("RespectProgress")->Get<ProgressBar>()->GetValue(),
      float(versus->leagues[1]->pointsToReach + 80));
}

TEST_F(VersusChange, CardsCanBeSwipedOnceTheRevealHasEnded) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 0}});
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  const auto panel = list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include);
  panel->Initialize();
  world::Play(1);
  panel->PlayUnlockReveal();
  for (const bool isUnveiled : {false, true}) {
    Input::TouchDown(0, {900, 1300});
    for (float x = 900; x > 200; x -= 70) {
      Input::TouchMove(0, {x, 1300});
      world::Frames();
    }
    Input::TouchUp(0);
    world::Play(isUnveiled ? 1 : .2);
    if (!isUnveiled) world::Play(2);
    EXPECT_EQ(Text(panel->GetCurrentVersusLeagueItem()->object, "LeagueIndex"), isUnveiled ? "League 02" : "League 01");
    EXPECT_EQ(panel->object->FindDescendant("Reveal")->IsActive(), false);
  }
}

TEST_F(VersusChange, APrizeCanBeClaimedOnTheCardOfItsLeague) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[2]->id}, {"score", versus->leagues[2]->pointsToReach},
      {"pendingPrizeLeague", versus->leagues[1]->id}});
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include)->Initialize();
  std::string claims;
  for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants))
    claims += card->object->FindDescendant("ClaimButton")->IsActive() ? Text(card->object, "LeagueIndex") : "";
  EXPECT_EQ(claims, "League 02");
}

TEST_F(VersusChange, ThePrizeOfALeagueCanBeClaimedOnce) {
  SignIn();
  auto& calls = Data_Common::ServerCalls();
  AnswerTo(calls.carAdd(), {nullptr, "civic", "Car=civic", Value::Map{{"civic", Value::List{"none"}}}, 325, 1});
  const std::string car = calls.carAdd()->GetItem("carID").ToText();
  for (int race = 0; race < 8; ++race) {  // enough to reach the next league
    const Value found = AnswerTo(calls.raceGetOpponents_Versus(), {"Race", versus->id, car});
    AnswerTo(calls.raceStart_Versus(), {found["raceID"], car, "L", nullptr, 1});
    versus->GetInfo()->ParseServerData(AnswerTo(calls.raceEnd(), {found["raceID"], 1, 0, 1, 60, 1, 0})["versus"]);
  }
  const auto open = [&] {
    const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
    list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include)->Initialize();
    world::Play(9);
    return list;
  };
  const auto prize = [](Ref<SceneObject> list) -> Ref<KovraButton> {
    for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants))
      if (card->object->FindDescendant("ClaimButton")->IsActive())
        return card->object->FindDescendant("ClaimButton")->Get<KovraButton>();
    return nullptr;
  };
  const Ref<SceneObject> before = open();
  ASSERT_TRUE(prize(before));
  const int letOut = std::exchange(ServerCallFiltering::MAX_QUERIES.value, 0);
  prize(before)->onClick();
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  EXPECT_TRUE(prize(before)) << "it isn't lost";
  UIPopupManager::CloseAllActivePopups();
  ServerCallFiltering::MAX_QUERIES = letOut;
  prize(before)->onClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  before->Destroy();
  const Ref<SceneObject> after = open();
  EXPECT_FALSE(prize(after));
  const auto here = after->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include)->GetCurrentVersusLeagueItem();
  EXPECT_TRUE(here->RaceButton()->object->IsActive()) << "it is the player's league";
}

TEST_F(VersusChange, CardsShowRequirementsAndRewards) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[2]->id}, {"score", versus->leagues[2]->pointsToReach + 80},
      {"pendingPrizeLeague", versus->leagues[1]->id}, {"bestLeague", versus->leagues[3]->id}});
  const auto list = Templates::Make("home/RaceListModule", screens->Canvas()->object);
  list->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants, Inactive::Include)->Initialize();
  std::map<std::string, std::vector<std::string>> cards;
  for (auto& card : list->All<UI::Home::RaceListVersusLeagueItem>(Scope::Descendants))
    cards[Text(card->object, "LeagueIndex")] = Texts(card->object);
  const std::string reward = "<color=#FFD902>Reward</color>\nVersus League";
  EXPECT_THAT(cards["League 01"], testing::IsSupersetOf({"Qualifier", "League mastered", "800+", "+0<sup>%</sup>"}));
  EXPECT_THAT(cards["League 02"], testing::IsSupersetOf({"Newcomer", "1,600+", reward.c_str(), "+10<sup>%</sup>", "Claim"}));
  EXPECT_THAT(cards["League 03"], testing::IsSupersetOf({"Rookie", "1,680", "3,000+", "Race"}));
  EXPECT_THAT(cards["League 04"], testing::IsSupersetOf({"Prospect", "Unlocks at 3,000+", "+30<sup>%</sup>"}));
  EXPECT_THAT(cards["League 04"], testing::Not(testing::Contains(reward))) << "it was reached before";
  EXPECT_THAT(cards["League 05"], testing::IsSupersetOf({"Contender", "Unlocks at 6,000+", reward.c_str(), "+40<sup>%</sup>"}));
}

TEST_F(VersusChange, TheLeagueListShowsThePointsForEachPosition) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[1]->id}, {"score", versus->leagues[1]->pointsToReach}});
  const auto popup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  const auto leagues = popup->object->All<UI::Popups::VersusLeagueItem>(Scope::Descendants);
  std::string states;
  for (auto& league : leagues) {
    if (league->object->FindDescendant("CurrentLeagueElements")->IsActive()) states += "here ";
    else states += league->object->FindDescendant("LockedLeagueElements")->IsActive() ? "ahead " : "behind ";
  }
  EXPECT_THAT(states, testing::StartsWith("behind here ahead ahead "));
  std::vector<int> points;
  for (auto& place : leagues[1]->object->All<UI::Popups::VersusLeagueItemPrizeRow>(Scope::Descendants))
    points.push_back(std::stoi(Text(place->object, "PointsLabel")));
  EXPECT_EQ(points, versus->leagues[1]->pointsPerPosition);
  const RectTransform &list = RectOf(*popup->object->FindDescendant("Container")), &last = leagues.back()->rect;
  EXPECT_GE(list.Height(), last.Height() - last.AnchoredPosition().y) << "it can be pulled to its end";
}

TEST_F(VersusChange, CasesInTheLeagueListShowTheirContents) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 0}});
  const auto popup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  world::Play(1);
  const auto places = popup->object->All<UI::Popups::VersusLeagueItemPrizeRow>(Scope::Descendants);
  for (const float seconds : {.1f, 1.f})  // short and long touches on cases of two leagues
    for (const int place : {0, 4, 0}) {
      const RectTransform& picture = RectOf(*places[size_t(place)]->object->FindDescendant("CaseButton"));
      Input::TouchDown(0, picture.ToScreen()(picture.Rect().Center()));
      world::Play(seconds);
      Input::TouchUp(0);
      world::Play(.5);
      const auto bubble = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
      EXPECT_TRUE(bubble && bubble->object->IsActive()) << place << " after " << seconds << " s";
    }
}

TEST_F(VersusChange, DraggingTheLeagueListStopsItsInitialScroll) {
  info->ParseServerData(Value::Map{{"league", versus->leagues[4]->id}, {"score", versus->leagues[4]->pointsToReach}});
  const auto popup = UI::Popups::VersusLeaguesPopup::Open(versus, info);
  const RectTransform& list = RectOf(*popup->object->FindDescendant("Container"));
  const float before = list.AnchoredPosition().y;
  world::Play(.8);
  EXPECT_GT(list.AnchoredPosition().y, before + 50) << "it glides to the player's league";
  for (float y = 900; y < 1100; y += 20) {
    if (y == 900) Input::TouchDown(0, {540, y});
    else Input::TouchMove(0, {540, y});
    world::Frames();
  }
  const float held = list.AnchoredPosition().y;
  world::Play(.5);
  EXPECT_NEAR(list.AnchoredPosition().y, held, 1);
  Input::TouchUp(0);
}

TEST_F(VersusChange, AllRivalsStayInThePictureAfterARotation) {
  Storage::User().ProgressData().currentGameMode = versus;
  const auto tab = Create<HomeRaceModule>("home/HomeRaceModule");
  tab->VersusModule()->SetVisible(true, Transition::Instant);
  world::Play(5);
  const auto hall = tab->VersusModule()->object->Get<VersusEnvironmentManager>(Scope::Descendants);
  const float before = hall->GetHeightBelow(1);
  for (const auto& [width, height, stands] : {std::tuple(1920, 1080, .25f), {1080, 1920, .7f}}) {
    Screen::SetSize(width, height);
    world::Play(.5);
    EXPECT_NEAR(hall->GetHeightBelow(1), stands, .1f) << width;
  }
  EXPECT_NEAR(hall->GetHeightBelow(1), before, .01f);
}

TEST_F(VersusChange, ACancelledBuildLeavesNoCarBehind) {
  using KovraEngine::Vehicles::Vehicle;
  Storage::User().ProgressData().currentGameMode = versus;
  const auto tab = Create<HomeRaceModule>("home/HomeRaceModule");
  tab->VersusModule()->SetVisible(true, Transition::Instant);
  world::Play(1);
  const auto hall = tab->VersusModule()->object->Get<VersusEnvironmentManager>(Scope::Descendants);
  const size_t before = SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).size();
  for (const int frames : {1, 3, 6}) {
    hall->StartRoutine(hall->BindVehicleAsync(1, Data_Cars::car().civic()->GetDefaultSerializedDescriptor()));
    world::Frames(frames);
    hall->DestroyVehicles();
    world::Play(2);
    EXPECT_EQ(SceneObject::AllInScenes<Vehicle>(engine::Inactive::Include).size(), before) << frames;
  }
}

// Without opponents, the back key returns to the races, except in the first tutorials, which wait for the race.
TEST_F(VersusChange, TheSearchForOpponentsCanBeCancelled) {
  Storage::User().ProgressData().currentGameMode = versus;
  const auto tab = Create<HomeRaceModule>("home/HomeRaceModule");
  for (const bool isLesson : {true, false}) {
    if (!isLesson) Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    Shared<MissionData>& mission = Storage::User().ProgressData().currentMission;
    mission = MakeShared<MissionData>(1, DMission::GetMission("VersusMission_01"), 1, 0.f);
    tab->VersusModule()->SetVisible(true, Transition::Instant);
    world::Play(1);
    EXPECT_TRUE(tab->IsFindingOpponents());
    tab->HandleBackButton();
    world::Play(1);
    EXPECT_EQ(tab->IsFindingOpponents(), isLesson);
    EXPECT_EQ(bool(mission), isLesson) << "the next race isn't for it";
    tab->VersusModule()->SetVisible(false, Transition::Instant);
  }
}
