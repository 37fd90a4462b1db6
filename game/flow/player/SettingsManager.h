/*
 * Declares the settings record and the manager that guards it. The getters read the record
 * directly, while the setters go through SetField, which does nothing if the value is the same.
 * Setters with an immediate effect elsewhere pass it a callback and are defined in the source
 * file; the two without one are written here.
 */
#pragma once
// The player's settings on this device. Each change takes effect at once and is saved.

#include "engine/core/Event.h"
#include "framework/device/SoundsManager.h"
#include "framework/modules/PersistenceModule.h"

namespace QV {

class SettingsManager : public Corvane::Core::GameManager {
 public:
  struct SettingsLocalDataMain {
    // These defaults are in force until InitAsync has loaded the record.
    float sfx = 1, music = 1;
    bool notificationsOn = true, inGameVibrationsOn = true, leftHandModeOn = false, dashButtonOn = true;
    // 0 marks a record for which InitAsync hasn't yet chosen leftHandModeOn from the shape of the
    // screen.
    int serializedVersion = 0;
    FIELDS(sfx, music, notificationsOn, inGameVibrationsOn, leftHandModeOn, dashButtonOn, serializedVersion)
  };

  void Construct(Corvane::Core::PersistenceModule& persistence, Corvane::Core::SoundsManager& sounds);
  engine::Task<> InitAsync() override;

  float sfx() const { return m_SavedData.sfx; }
  void setSfx(float volume);
  float music() const { return m_SavedData.music; }
  void setMusic(float volume);
  bool allowedNotifications() const { return m_SavedData.notificationsOn; }
  void setAllowedNotifications(bool allowed);
  bool allowedIngameVibrations() const { return m_SavedData.inGameVibrationsOn; }
  void setAllowedIngameVibrations(bool allowed) { SetField(m_SavedData.inGameVibrationsOn, allowed); }
  bool leftHandMode() const { return m_SavedData.leftHandModeOn; }  // the stick for moving is on the right
  void setLeftHandMode(bool on);
  bool dashButtonOn() const { return m_SavedData.dashButtonOn; }
  void setDashButtonOn(bool on) { SetField(m_SavedData.dashButtonOn, on); }

  engine::Event<> OnSettingsChanged;  // only for changes of allowedNotifications
  // Carries the new value, which is already stored but not yet saved when the listeners run.
  engine::Event<bool> LeftHandModeChanged;

 private:
  template <class T> void SetField(T& field, T value, const std::function<void()>& onChanged = {});
  SettingsLocalDataMain m_SavedData;
  engine::Ref<Corvane::Core::PersistenceModule> m_PersistenceModule;
  engine::Ref<Corvane::Core::SoundsManager> m_SoundManager;
};

}  // namespace QV
