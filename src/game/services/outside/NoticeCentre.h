#pragma once
#include <memory>
#include <string>

// The device's notifications, which appear at their time even if the game isn't running. This platform only shows those that are
// due while the game runs, as a banner in its window.
class NoticeCentre {
 public:
  struct Notice {
    std::string title, message, channel;
  };

  virtual ~NoticeCentre() = default;
  virtual bool IsAllowed() const = 0;                            // by the player, in the device's own settings
  virtual int Schedule(const Notice& notice, double delay) = 0;  // delay in s; returns the notification's number
  virtual void Cancel(int number) = 0;
  virtual void CancelAll() = 0;

  static NoticeCentre& Instance();
  static void Use(std::shared_ptr<NoticeCentre> other);  // until the game restarts
};
