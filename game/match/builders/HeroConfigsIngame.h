#pragma once
#include "framework/content/ConfigurationsModule.h"
#include "simulation/combat/HeroConfigs.h"

// What the match knows of the heroes and of their boss variants, from their 42 tables.
std::unique_ptr<HeroConfigs> makeHeroConfigs(ConfigurationsModule& tables);
