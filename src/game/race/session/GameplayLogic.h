#pragma once

namespace KovraEngine::Gameplay {

// The rules that a game mode adds to a race: a component of the race controller or below it.
struct IGameplayLogic {
  virtual ~IGameplayLogic() = default;
  virtual void Initialize() = 0;
  virtual void Shutdown() = 0;
  virtual void UpdateLogic() = 0;  // each frame that the race runs
};

// Such rules that bring their own opponents.
struct IGameplayOpponentSpawner {
  virtual ~IGameplayOpponentSpawner() = default;
  virtual void SpawnOpponents() = 0;
};

}  // namespace KovraEngine::Gameplay
