#pragma once
// Shortcuts to the services and windows of the running game, for all files here.

#include <string>
#include <vector>

#include "engine/core/Container.h"
#include "framework/events/EventAggregator.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Project.h"

namespace engine {
class Button;
}

inline engine::Container& project() { return Corvane::Core::Project::current().container(); }
inline Corvane::Core::GUIModule& gui() { return project().get<Corvane::Core::GUIModule>(); }
template <class T> T& service() { return gui().menu()->container().get<T>(); }  // of the menu
template <class T> void publish(const T& event) { project().get<Corvane::Core::EventAggregator>().Publish(event); }

std::vector<Corvane::Core::GUIWindow*> activeWindows();
Corvane::Core::GUIWindow* activeWindow(const std::string& name);  // none, if it isn't open
std::string pathOf(const engine::Button& button);
