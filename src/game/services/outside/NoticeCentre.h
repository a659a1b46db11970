#pragma once
#include <memory>
#include <string>

// The device's notices: each comes at its time, whether the game runs or not. This platform shows none of a game that doesn't
// run; a banner in the game's window stands in for those that fall due while it does.
class NoticeCentre {
 public:
  struct Notice {
    std::string title, message, channel;
  };

  virtual ~NoticeCentre() = default;
  virtual bool IsAllowed() const = 0;                            // by the player, in the device's own settings
  virtual int Schedule(const Notice& notice, double delay) = 0;  // s; its number
  virtual void Cancel(int number) = 0;
  virtual void CancelAll() = 0;

  static NoticeCentre& Instance();
  static void Use(std::shared_ptr<NoticeCentre> other);  // until the game begins anew
};
