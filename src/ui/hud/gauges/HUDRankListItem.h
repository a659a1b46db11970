#pragma once
#include <string>
#include "engine/core/Pointers.h"
#include "engine/interface/Graphics.h"
#include "ui/hud/Redraw.h"

class DynamicTextHandler;
class OpponentLeaderboardData;
namespace KovraEngine {
class DriftCar;
}

namespace UI {

// A row of the rank list: a car of the race, or an entry of the leaderboard.
class HUDRankListItem : public engine::RectPart {
 public:
  using Car = engine::Ref<KovraEngine::DriftCar>;
  using Entry = engine::Shared<OpponentLeaderboardData>;
  void Bind(Car car);
  void Bind(Entry entry);
  int Rank() const { return mRank; }  // from 1
  void UpdateRank(int rank, Redraw redraw = Redraw::IfChanged);
  Car BoundCar() const { return mCar; }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 private:
  void SetAsPlayer(Entry entry);  // entry: null in a race
  void SetAsRaceOpponent();
  void SetAsLeaderboardOpponent(Entry entry);
  void Show(const std::string& name, engine::Color color);
  void SetAvatarImage(engine::Ref<engine::Texture> texture, bool isResource);  // isResource: the texture has to be unloaded
  Car mCar;
  int mRank = -1;
  bool isAvatarResource = false;  // the avatar's texture has to be unloaded
  engine::Ref<DynamicTextHandler> m_PlayerName;
  engine::Ref<engine::TextLabel> m_RacePositionText;
  engine::Ref<engine::RawImage> m_AvatarImage;  // may be absent
};

}  // namespace UI
