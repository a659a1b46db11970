// The player's level, which rises with the upgrades of the cars.
#include "game/data/player/DUserLevel.h"
#include "game/data/sheets/upgrades/Settings.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/server/ErrorCode.h"
#include "tests/profile/Player.h"

struct LevelUp : Player {
  // Read from the game's own settings, so the tests don't depend on a particular number of points.
  // It is initialised before the constructor's body starts the player.
  const int pointsPerUpgrade = Data_Upgrades::Settings().Globals()->pointsPerUpgradeLevel;

  LevelUp() { Start(existingPlayer); }
  // Bonus upgrades count like upgrades of cars.
  static void SetBonusUpgrades(int upgrades) {
    // The number is the new total, not an addition. The level is calculated again afterwards so
    // that the checks see the new points.
    User().SetBonusUpgradePoints(upgrades);
    User().CalculateUserLevel();
  }
};

TEST_F(LevelUp, UpgradesGivePoints) {
  const auto escort = User().GarageData().GetCar("g2");  // the player's only car with upgrades
  EXPECT_EQ(User().LevelPoints(), escort->GetUpgradeLevel() * pointsPerUpgrade);
}

TEST_F(LevelUp, IsPendingOnceThereAreEnoughUpgrades) {
  // The points are read before any bonus is set, because a bonus would change them.
  const int missingPoints = DUserLevel::GetLevelData(User().UserLevel())->totalToNextLevel - User().LevelPoints();
  // The division drops a remainder, so the missing points have to be a multiple of the points per
  // upgrade. With 30 points missing and 10 per upgrade, 2 upgrades are too few and 3 suffice.
  const int missingUpgrades = missingPoints / pointsPerUpgrade;
  SetBonusUpgrades(missingUpgrades - 1);
  EXPECT_FALSE(User().IsLevelUpPending());
  SetBonusUpgrades(missingUpgrades);
  EXPECT_TRUE(User().IsLevelUpPending());
}

// The home screen only opens once a pending level-up has ended, so it has to end even if the server refuses it.
struct PendingLevelUp : LevelUp {
  static constexpr int manyUpgrades = 500;  // more than the next level needs

  // The base constructor has already started the player, so the bonus is added to a loaded
  // profile.
  PendingLevelUp() { SetBonusUpgrades(manyUpgrades); }
  static int RequestLevelUp() {
    return AwaitAnswer([](auto callback) { User().LevelUp(callback); });
  }
};

TEST_F(PendingLevelUp, RaisesTheLevelOnceTheServerAgrees) {
  // The numbers below build on this level: the game has to ask for 4, one more than 3, and the
  // answer grants 4.
  ASSERT_EQ(User().UserLevel(), 3);
  Answer("profileLevelUp", R"({"items": {"c_Level": 4}, "pendingCases": {"p1": {"type": "LevelUp", "category": "instant"}}})");
  EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_EQ(Sent("profileLevelUp")["newUserLevel"].AsInt(), 4);
  EXPECT_EQ(User().UserLevel(), 4);
  EXPECT_TRUE(User().CaseData().AreAnyInstantCasesPending()) << "the level-up awards no case";
}

// After the refusal, the game reads the profile again. Its 0 bonus points replace the 500 set by
// the fixture, so the level is out of reach and one refusal is enough. The caller still gets the
// error of the refused level-up.
TEST_F(PendingLevelUp, EndsIfTheServerHasFewerPoints) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  Answer("sessionWhoAmI", Value::Map{{"userID", 7}, {"time", sessionStart}, {"bonusUpgradePoints", 0}});
  EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
  EXPECT_FALSE(User().IsLevelUpPending());
}

// Here the points stay high enough, so the first refusal leaves the level-up pending for another
// try and the second ends it. Going from 500 to 501 upgrades makes it pending again.
TEST_F(PendingLevelUp, EndsAfterTheSecondRefusalUntilTheNextUpgrade) {
  Refuse("profileLevelUp", ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
  EXPECT_TRUE(User().IsLevelUpPending());
  EXPECT_EQ(RequestLevelUp(), ErrorCode::UNKNOWN_ERROR);
  EXPECT_FALSE(User().IsLevelUpPending());
  SetBonusUpgrades(manyUpgrades + 1);
  EXPECT_TRUE(User().IsLevelUpPending());
}

// The empty answer reports success but brings no new level. Such answers have to use up the tries
// as refusals do, or the level-up would stay pending forever.
TEST_F(PendingLevelUp, EndsIfTheServerAcceptsItTwiceWithoutRaisingTheLevel) {
  Answer("profileLevelUp", "{}");
  EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_EQ(RequestLevelUp(), ErrorCode::SUCCESS);
  EXPECT_FALSE(User().IsLevelUpPending());
}
