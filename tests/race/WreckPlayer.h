#pragma once
#include "tests/race/WholeRace.h"

// Wrecks the player's car, and waits until the game offers a second chance.
inline void WreckPlayer(WholeRace& session) {
  using testing::Contains, testing::Not;
  session.announcements.clear();
  session.Player().invincible = false;
  session.Player().ApplyDamage({100, KovraEngine::CarDamageFlags::IgnoreCooldown});
  world::Frames(1, 1 / 60.);
  EXPECT_EQ(session.race->EngineState(), ENGINESTATE::playerDied);
  EXPECT_THAT(session.announcements, Not(Contains(HUD_EVENT_TYPE::raceExtenderShown))) << "the offer hides the wreck";
  world::Play(WholeRace::offerDelay);
  EXPECT_THAT(session.announcements, Contains(HUD_EVENT_TYPE::raceExtenderShown));
}
