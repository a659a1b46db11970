#include <gtest/gtest.h>
#include <map>
#include "game/data/sheets/audio/environment.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"

TEST(SoundSheets, SoundsHaveTheirOwnEvents) {
  std::map<std::string, std::vector<std::string>> played;
  for (auto sound : Data_Audio::sounds()) played[sound->eventName].push_back(sound->id);
  std::erase_if(played, [](auto& event) { return event.second.size() == 1; });
  EXPECT_EQ(played,
      (decltype(played){{"custom/select", {"UI Garage Select Node", "UI Garage Filter Click"}},
          {"garage/gold", {"UI Goals Claim", "UI Garage Gold Click"}}}));
  for (auto environment : Data_Audio::environment()) EXPECT_EQ(environment->music.at(0), Data_Audio::music().MusicCity());
}
