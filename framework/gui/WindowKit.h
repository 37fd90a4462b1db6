#pragma once
// All that a window's .cpp file needs besides its services. Folders of windows have it precompiled.

#include "engine/core/ComponentClass.h"
#include "engine/core/Palette.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Layout.h"
#include "engine/interface/RowList.h"
#include "engine/interface/ScrollView.h"
#include "framework/gui/AnimationComponent.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GUITabs.h"
#include "framework/gui/GenericDialog.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/TimeUpdater.h"
#include "framework/texts/NumberFormatting.h"

namespace QV::Gui {
using namespace engine;
using namespace Corvane::Core;
}  // namespace QV::Gui
