/*
 * Ends races with known points, opens the popup on the same versus info, and compares its labels,
 * bar and league with a table. The popup begins with the old points and ends with the new ones;
 * opened again, it has to look as it did after the animation. A second test presses two of its
 * buttons and checks which popup each opens.
 */
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/versus/VersusPlayer.h"
#include "toolkit/widgets/ProgressBar.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/unreleased/VersusPopup.h"

using namespace engine;
using UI::Popups::VersusPopup;

TEST_F(VersusPlayer, SeesTheResultOfARaceInThePopup) {
  const struct {
    // The promotion passes 800 points and the relegation falls below them, so league and next
    // limit both change. In the last league a dash replaces the limit.
    int before, after;
    const char* points;
    const char* nextLeague;  // points that it requires
    const char* league;
  } races[] = {
      // a win, a promotion, a relegation, and a win in the last league
      {.before = 100, .after = 200, .points = "200", .nextLeague = "800+", .league = "League 01"},
      {.before = 750, .after = 850, .points = "850", .nextLeague = "1,600+", .league = "League 02"},
      {.before = 810, .after = 785, .points = "785", .nextLeague = "800+", .league = "League 01"},
      {.before = 99950, .after = 100050, .points = "100,050", .nextLeague = "-", .league = "League 10"},
  };
  for (auto& race : races) {
    EndRace(race.before, race.after);
    const auto popup = VersusPopup::ShowVersusPopup(versus, info, {});
    ASSERT_TRUE(popup);
    // No time has been played yet, so the label has to show the points from before the race.
    EXPECT_EQ(TextOf(popup->object, "PlayerPointsLabel"), StringHelpers::FormatValueCommas(race.before));
    world::Play(9);  // the whole animation
    EXPECT_EQ(TextOf(popup->object, "PlayerPointsLabel"), race.points);
    EXPECT_EQ(TextOf(popup->object, "RespectMaxLabel"), race.nextLeague);
    EXPECT_EQ(popup->object->Get<ProgressBar>(Scope::Descendants)->GetValue(), float(race.after));
    EXPECT_EQ(TextOf(popup->object, "HeaderTagElement"), race.league);
    EXPECT_EQ(info->ScoreChange(), 0) << "the next popup would show the same change again";
    EXPECT_FALSE(screens->IsInputLocked());

    const ScreenSnapshot afterAnimation = TakeSnapshot(popup->object);
    popup->ClosePopup();
    world::Play(2);
    // The score change is 0 by now, so this popup has no change to animate and must match the end
    // of the first one's animation.
    const auto reopened = VersusPopup::ShowVersusPopup(versus, info, {});
    world::Play(1);
    EXPECT_EQ(afterAnimation.DifferencesFrom(TakeSnapshot(reopened->object)), "") << race.points;
    reopened->ClosePopup();
    world::Play(1);
  }
}

TEST_F(VersusPlayer, CanOpenTheLeaderboardAndAllLeaguesInThePopup) {
  SetScore(100);
  const auto popup = VersusPopup::ShowVersusPopup(versus, info, {});
  for (const auto& [button, opened] :
      {std::pair("LeaderboardButton", UIPopupType::Leaderboard), {"LeaguesButton", UIPopupType::Versus_Leagues}}) {
    popup->object->FindDescendant(button)->Get<KovraButton>()->onClick();
    world::Play(1);
    EXPECT_EQ(popups->CurrentPopup()->PopupType(), opened);
    UIPopupManager::CloseAllActivePopupsOfType(opened);
    world::Play(1);
  }
}
