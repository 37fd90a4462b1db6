/*
 * Loads the saved settings at the start, hands the volumes to the sound manager, and later passes
 * each change through SetField. That compares, stores, tells whoever has to react, and saves, in
 * this order. InitAsync has to run before the setters, or its load would overwrite what they
 * stored.
 */
#include "game/flow/player/SettingsManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/config/JsonRecord.h"

namespace QV {
using namespace Corvane::Core;

COMPONENT(SettingsManager)
using SettingsLocalDataMain = SettingsManager::SettingsLocalDataMain;
JSON_RECORD(SettingsLocalDataMain)

void SettingsManager::Construct(PersistenceModule& persistence, SoundsManager& sounds) {
  m_PersistenceModule = persistence;
  m_SoundManager = sounds;
}

engine::Task<> SettingsManager::InitAsync() {
  m_SavedData = m_PersistenceModule->Load<SettingsLocalDataMain>();
  m_SoundManager->setSfxVolume(sfx());
  m_SoundManager->setMusicVolume(music());
  if (m_SavedData.serializedVersion < 1) {
    // Raised before the setter runs, so that a save made there already holds it.
    m_SavedData.serializedVersion++;
    const engine::Screen& screen = engine::Screen::get();
    // Wide screens start with the mode on: 1536 x 2048 gives 0.75, but 1080 x 2400 only 0.45.
    setLeftHandMode(float(screen.width) / float(screen.height) > 0.7f);
  }
  co_return;
}

static bool isSame(float a, float b) {
  // The second bound makes 0 equal to 0, as no difference is less than 0.
  return std::abs(a - b) <
         std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 8 * std::numeric_limits<float>::denorm_min());
}
static bool isSame(bool a, bool b) { return a == b; }

template <class T> void SettingsManager::SetField(T& field, T value, const std::function<void()>& onChanged) {
  if (isSame(field, value)) return;
  // Stored first, because the callbacks read the new value through the getters.
  field = value;
  if (onChanged) onChanged();
  m_PersistenceModule->Save(m_SavedData);
}
// The header's inline setters need this instance when other sources use them.
template void SettingsManager::SetField(bool&, bool, const std::function<void()>&);

void SettingsManager::setSfx(float volume) {
  SetField(m_SavedData.sfx, volume, [this] { m_SoundManager->setSfxVolume(sfx()); });
}
void SettingsManager::setMusic(float volume) {
  SetField(m_SavedData.music, volume, [this] { m_SoundManager->setMusicVolume(music()); });
}
void SettingsManager::setAllowedNotifications(bool allowed) {
  SetField(m_SavedData.notificationsOn, allowed, [this] { OnSettingsChanged(); });
}
void SettingsManager::setLeftHandMode(bool on) {
  SetField(m_SavedData.leftHandModeOn, on, [this] { LeftHandModeChanged(leftHandMode()); });
}

}  // namespace QV
