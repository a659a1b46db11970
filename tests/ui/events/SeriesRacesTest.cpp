// The popup with the chapters of a series, and the races of each chapter.
#include "tests/ui/events/SeriesTab.h"
#include "toolkit/assets/Assets.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;

namespace {

// ---- races

TEST_F(SeriesTab, SkippingARaceUnlocksTheNextOne) {
  // Borrowing comes first, so that the player has entered the series before the popup with its
  // races opens.
  BorrowCar();
  // Kept for the last check, which waits until the current race is another one than this.
  const Row<DRace> firstRace = Info()->CurrentRace();
  // The flag is set before the popup opens, so that the popup is built with a skip button for this
  // race.
  firstRace->canSkip = true;
  const auto popup = ShowRaces();
  world::Play(3);
  // Index 1 is the second race. The lock is looked up again at each call, so that a waiting check
  // sees the current state of the popup.
  const auto isSecondUnlocked = [&] {
    return !popup->object->All<RacesLevelItem>(Scope::Descendants).at(1)->object->FindDescendant("LockIcon")->IsActive();
  };
  const auto skipButton = [&](size_t race) {
    return popup->object->All<RacesLevelTab>(Scope::Descendants).at(race)->object->FindDescendant("SkipButton");
  };
  EXPECT_FALSE(isSecondUnlocked());
  EXPECT_FALSE(skipButton(1)->IsActive()) << "a locked race can be skipped";

  // The handler is called directly, so the test doesn't depend on where the button lies on the
  // screen.
  skipButton(0)->Get<KovraButton>()->onClick();
  world::Play(1);
  const auto confirmation = popups->GetPopupInstance<UI::Popups::SkipPopup>(UIPopupType::Skip);
  ASSERT_TRUE(confirmation);
  confirmation->OnPressSkipRace();
  // Both are awaited together: the progress must have moved on to another race, and the popup must
  // show it by removing the lock.
  EXPECT_TRUE(world::Await([&] { return Info()->CurrentRace() != firstRace && isSecondUnlocked(); }));
}

TEST_F(SeriesTab, TheReturnKeyStartsTheNextRace) {
  // The next race has the same index as the number of completed ones: after 0 wins it is race 0,
  // after 1 win it is race 1.
  for (const size_t completed : {0, 1}) {
    SetCompletedRaces(completed);
    const auto popup = ShowRaces();
    world::Play(3);
    std::vector<size_t> racesOfReturnKey;
    const auto races = popup->object->All<RacesLevelItem>(Scope::Descendants);
    for (size_t i = 0; i < races.size(); ++i) {
      const auto button = races[i]->object->FindDescendant("Button")->Get<KovraButton>();
      if (button->ReturnKey() == KovraButton::ReturnKeyUse::Presses) racesOfReturnKey.push_back(i);
    }
    // Matches only a list with exactly this one index, so a second button that reacts to the key
    // fails the test too.
    EXPECT_THAT(racesOfReturnKey, testing::ElementsAre(completed));
    Close(popup);
  }
}

// ---- layout

TEST_F(SeriesTab, RacesHaveDifferentPositionsAfterARotation) {
  const auto popup = ShowRaces();
  world::Play(3);
  // The popup stays open during both passes, so the second one sees the races after a rotation to
  // portrait.
  for (const bool isPortrait : {false, true}) {
    SetPortrait(isPortrait);
    world::Play(1);
    const auto races = popup->object->All<RacesLevelItem>(Scope::Descendants);
    // A set keeps equal positions once: if two of ten races lay on each other, it would hold 9
    // entries, and the sizes would differ.
    std::set<std::pair<float, float>> positions;
    for (auto& race : races) positions.emplace(race->rect.AnchoredPosition().x, race->rect.AnchoredPosition().y);
    // With a single race or none, the comparison of the sizes would hold without proving anything.
    EXPECT_GT(races.size(), 1u);
    EXPECT_EQ(positions.size(), races.size());
  }
}

// In landscape, the rectangles of the chapters overlap, but not their visible parts.
TEST_F(SeriesTab, ChaptersDoNotOverlapInPortrait) {
  const auto popup = ShowRaces();
  world::Play(3);
  // Portrait comes last, because the boxes are measured in that orientation.
  for (const bool isPortrait : {false, true}) {  // a rotation creates the chapters again
    SetPortrait(isPortrait);
    world::Play(1);
  }
  Box previous;
  for (auto& chapter : popup->object->All<RacesChapterItem>(Scope::Descendants)) {
    const Box box = BoxOnScreen(chapter->rect);
    const Vector2 overlap = box.Intersection(previous).Size();
    // Two boxes cover each other only if their intersection has both a width and a height. One of
    // 300 x 0 means that they merely touch.
    EXPECT_TRUE(overlap.x <= 0 || overlap.y <= 0) << overlap.x << " x " << overlap.y;
    previous = box;
  }
}

TEST_F(SeriesTab, TheLineOfACompletedChapterIsFilled) {
  // As many wins as the first chapter has races: it becomes complete, and nothing is left over for
  // the chapters after it.
  SetCompletedRaces(series->rounds[0]->races.size());
  const auto popup = ShowRaces();
  for (const bool isPortrait : {false, true}) {
    SetPortrait(isPortrait);
    world::Play(3);
    // Looked up in each pass, because a rotation creates the chapters again and an older reference
    // would be to a line that is gone.
    const RectTransform& line = RectOf(*popup->object->Get<RacesChapterItem>(Scope::Descendants)->object->FindDescendant("Line"));
    // The line runs downwards in portrait and sideways in landscape, so length and width change
    // their axes.
    const int lengthAxis = isPortrait ? verticalAxis : horizontalAxis;
    const int widthAxis = isPortrait ? horizontalAxis : verticalAxis;
    const Vector2 filledSize = RectOf(*line.object->FindDescendant("LineCompletion")).Size();
    // The filling may be longer than the line, but its width must be the same.
    EXPECT_GE(filledSize[lengthAxis], line.Size()[lengthAxis]);
    EXPECT_EQ(filledSize[widthAxis], line.Size()[widthAxis]);
  }
}

// ---- chapters

TEST_F(SeriesTab, TheRewardIsACaseExceptForTheCarOfTheLastChapter) {
  // Returns the name of the picture of the only reward, that of the current chapter.
  const auto rewardPicture = [&] {
    // Each call opens and closes its own popup, so that the reward belongs to the progress set
    // just before.
    const auto popup = ShowRaces();
    const auto rewards = popup->object->All<RacesRewardItem>(Scope::Descendants);
    EXPECT_EQ(rewards.size(), 1u);
    const Ref<RawImage> picture = rewards.at(0)->object->Child("Image")->Get<RawImage>();
    // The picture may arrive some frames after the popup, and its name can only be read once it is
    // there.
    EXPECT_TRUE(world::Await([&] { return bool(picture->GetTexture()); }));
    const std::string name = picture->GetTexture()->name;
    Close(popup);
    return name;
  };
  SetCompletedRaces(0);
  EXPECT_THAT(rewardPicture(), testing::StartsWith("case/"));
  // The wins that leave just the last chapter open. With chapters of 5, 5 and 6 races these are 16
  // - 6 = 10, which SetCompletedRaces spreads as 5, 5 and 0.
  const size_t racesBeforeLastChapter = size_t(Info()->GetRacesTotal()) - series->rounds.back()->races.size();
  SetCompletedRaces(racesBeforeLastChapter);
  EXPECT_THAT(rewardPicture(), testing::Not(testing::StartsWith("case/")));
}

// The second chapter begins after the days of the first one. It stays locked until the player has completed the first chapter.
struct SecondChapter : SeriesTab {
  Ref<SceneObject> Show(int daysSinceStart, int daysOfFirstChapter) {
    // The length of the first chapter decides when the second one begins. No progress is passed,
    // so the first chapter isn't completed.
    Info()->ParseServerData(RunningEvent({{"roundLength", daysOfFirstChapter * day}}, daysSinceStart));
    const auto popup = ShowRaces();
    world::Play(1);
    return popup->object->All<RacesChapterItem>(Scope::Descendants).at(1)->object;
  }
};

TEST_F(SecondChapter, ShowsACountdownUntilItBegins) {
  // The chapter begins in 5 - 3 = 2 days, so the countdown must contain days.
  const Ref<SceneObject> chapter = Show(/*daysSinceStart=*/3, /*daysOfFirstChapter=*/5);
  EXPECT_TRUE(chapter->FindDescendant("LockIcon")->IsActive());
  EXPECT_TRUE(chapter->FindDescendant("Timer")->IsActive());
  EXPECT_THAT(TextOf(chapter, "TimerLabel"), testing::HasSubstr("D")) << "no days";
}

TEST_F(SecondChapter, ShowsOnlyItsLockAfterItHasBegun) {
  // The chapter began 3 - 1 = 2 days ago. The countdown has gone, but the lock remains without
  // wins in the first chapter.
  const Ref<SceneObject> chapter = Show(/*daysSinceStart=*/3, /*daysOfFirstChapter=*/1);
  EXPECT_TRUE(chapter->FindDescendant("LockIcon")->IsActive());
  EXPECT_FALSE(chapter->FindDescendant("Timer")->IsActive());
}

// ---- pictures

TEST_F(SeriesTab, ThePicturesAreUnloadedWithThePopup) {
  // The log is emptied first, so that each call returns only the lines that it has caused itself.
  const auto loadedPictures = [&] {
    logged.lines.clear();
    Assets::OutputLog();  // writes the names of all loaded pictures to the log
    return logged.lines;
  };
  const std::vector<std::string> before = loadedPictures();
  for (const bool hasServerPictures : {true, false}) {
    // The second pass replaces the pictures from the server by an empty map, so the popup must
    // manage without them.
    if (!hasServerPictures) Info()->ParseServerData(RunningEvent({{"raceImages", Value::Map{}}}));
    const auto popup = ShowRaces();
    ASSERT_TRUE(popup);
    world::Play(1);
    // Shows that the popup has loaded something. Otherwise the comparison after closing would
    // prove nothing.
    EXPECT_GT(loadedPictures().size(), before.size());
    Close(popup);
    EXPECT_EQ(loadedPictures(), before);
  }
}

}  // namespace
