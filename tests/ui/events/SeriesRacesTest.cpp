#include "tests/ui/events/SeriesTab.h"
#include "toolkit/assets/Assets.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;

namespace {

TEST_F(SeriesTab, SkippingARaceUnlocksTheNextOne) {
  BorrowCar();
  const Row<DRace> first = Info()->CurrentRace();
  first->canSkip = true;
  const auto racesPopup = ShowRaces();
  world::Play(3);
  const auto isSecondUnlocked = [&] {
    return !racesPopup->object->All<RacesLevelItem>(Scope::Descendants).at(1)->object->FindDescendant("LockIcon")->IsActive();
  };
  EXPECT_FALSE(isSecondUnlocked());
  const auto skipButton = [&](size_t race) {
    return racesPopup->object->All<RacesLevelTab>(Scope::Descendants).at(race)->object->FindDescendant("SkipButton");
  };
  EXPECT_FALSE(skipButton(1)->IsActive());
  skipButton(0)->Get<KovraButton>()->onClick();
  world::Play(1);
  const auto confirmation = popups->GetPopupInstance<UI::Popups::SkipPopup>(UIPopupType::Skip);
  ASSERT_TRUE(confirmation);
  confirmation->OnPressSkipRace();
  EXPECT_TRUE(world::Await([&] { return Info()->CurrentRace() != first && isSecondUnlocked(); }));
}

TEST_F(SeriesTab, ThePicturesAreUnloadedWithThePopup) {
  const auto usedAssets = [&] {
    logged.lines.clear();
    Assets::OutputLog();  // writes the loaded assets to the log
    return logged.lines;
  };
  const std::vector<std::string> before = usedAssets();
  for (const bool hasServerPictures : {true, false}) {
    if (!hasServerPictures) Info()->ParseServerData(RunningEvent({{"raceImages", Value::Map{}}}));
    const auto popup = ShowRaces();
    ASSERT_TRUE(popup);
    world::Play(1);
    EXPECT_TRUE(popup->object->Get<RacesLevelItem>(Scope::Descendants));
    EXPECT_GT(usedAssets().size(), before.size());
    Close(popup);
    EXPECT_EQ(usedAssets(), before);
  }
}

TEST_F(SeriesTab, TheReturnKeyStartsTheNextRace) {
  for (const size_t completed : {0, 1}) {
    SetCompletedRaces(completed);
    const auto popup = ShowRaces();
    world::Play(3);
    std::vector<bool> startsWithReturn;
    for (auto& race : popup->object->All<RacesLevelItem>(Scope::Descendants))
      startsWithReturn.push_back(
          race->object->FindDescendant("Button")->Get<KovraButton>()->ReturnKey() == KovraButton::ReturnKeyUse::Presses);
    EXPECT_EQ(std::ranges::count(startsWithReturn, true), 1);
    EXPECT_TRUE(startsWithReturn.at(completed));
    Close(popup);
  }
}

TEST_F(SeriesTab, RacesHaveDifferentPositionsAfterARotation) {
  const auto popup = ShowRaces();
  world::Play(3);
  for (const bool isPortrait : {false, true}) {
    SetPortrait(isPortrait);
    world::Play(1);
    const auto races = popup->object->All<RacesLevelItem>(Scope::Descendants);
    std::set<std::pair<float, float>> positions;
    for (auto& race : races) positions.emplace(race->rect.AnchoredPosition().x, race->rect.AnchoredPosition().y);
    EXPECT_GT(races.size(), 1u);
    EXPECT_EQ(positions.size(), races.size());
  }
}

// In landscape, the rectangles of the chapters overlap, but not their visible parts.
TEST_F(SeriesTab, ChaptersDoNotOverlapInPortrait) {
  const auto popup = ShowRaces();
  world::Play(3);
  for (const bool isPortrait : {false, true}) {  // a rotation creates the chapters again
    SetPortrait(isPortrait);
    world::Play(1);
  }
  Box previous;
  for (auto& chapter : popup->object->All<RacesChapterItem>(Scope::Descendants)) {
    const Box box{chapter->rect.ToScreen()(chapter->rect.Rect().min), chapter->rect.ToScreen()(chapter->rect.Rect().max)};
    const Vector2 overlap = box.Intersection(previous).Size();
    EXPECT_LE(std::min(overlap.x, overlap.y), 0) << overlap.x << " x " << overlap.y;
    previous = box;
  }
}

TEST_F(SeriesTab, TheLineOfACompletedChapterIsFilled) {
  SetCompletedRaces(series->rounds[0]->races.size());
  const auto popup = ShowRaces();
  for (const bool isPortrait : {false, true}) {
    SetPortrait(isPortrait);
    world::Play(3);
    const RectTransform& line = RectOf(*popup->object->Get<RacesChapterItem>(Scope::Descendants)->object->FindDescendant("Line"));
    const int lengthAxis = isPortrait ? verticalAxis : horizontalAxis;
    const int widthAxis = isPortrait ? horizontalAxis : verticalAxis;
    const Vector2 filledSize = RectOf(*line.object->FindDescendant("LineCompletion")).Size();
    EXPECT_GE(filledSize[lengthAxis], line.Size()[lengthAxis]);
    EXPECT_EQ(filledSize[widthAxis], line.Size()[widthAxis]);
  }
}

TEST_F(SeriesTab, TheRewardIsACaseExceptForTheCarOfTheLastChapter) {
  const size_t racesBeforeLastChapter = size_t(Info()->GetRacesTotal()) - series->rounds.back()->races.size();
  for (const bool isLastChapter : {false, true}) {
    SetCompletedRaces(isLastChapter ? racesBeforeLastChapter : 0);
    const auto popup = ShowRaces();
    const auto rewards = popup->object->All<RacesRewardItem>(Scope::Descendants);
    ASSERT_EQ(rewards.size(), 1u) << "last chapter: " << isLastChapter;
    const Ref<RawImage> picture = rewards[0]->object->Child("Image")->Get<RawImage>();
    EXPECT_TRUE(world::Await([&] { return bool(picture->GetTexture()); }));
    EXPECT_EQ(picture->GetTexture()->name.starts_with("case/"), !isLastChapter) << picture->GetTexture()->name;
    Close(popup);
  }
}

TEST_F(SeriesTab, AnUpcomingChapterShowsItsCountdown) {
  constexpr int daysSinceStart = 3;
  for (const int chapterDays : {5, 1}) {  // the second chapter begins after the days of the first one
    const bool isUpcoming = chapterDays > daysSinceStart;
    Info()->ParseServerData(RunningEvent({{"roundLength", chapterDays * day}}, daysSinceStart));
    const auto popup = ShowRaces();
    world::Play(1);
    const Ref<SceneObject> second = popup->object->All<RacesChapterItem>(Scope::Descendants).at(1)->object;
    EXPECT_TRUE(second->FindDescendant("LockIcon")->IsActive());
    EXPECT_EQ(second->FindDescendant("Timer")->IsActive(), isUpcoming);
    if (isUpcoming) {
      EXPECT_THAT(TextOf(second, "TimerLabel"), testing::HasSubstr("D")) << "days";
    }
    Close(popup);
  }
}

}  // namespace
