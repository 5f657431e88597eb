#pragma once

#include <memory>

#include "client/config/SkillDisplayData.h"
#include "engine/io/Xml.h"

/// Rows of the skill documents as records. A damaged row throws std::runtime_error.
namespace Orvex {

std::shared_ptr<const SkillClassDisplayDesc> ReadSkillClassDisplay(const engine::XmlNode& row);
ComposeSkillDesc ReadComposeSkill(const engine::XmlNode& row);
ChangeSkillDesc ReadChangeSkill(const engine::XmlNode& row);
SkillBehitDisplayDesc ReadSkillBehitDisplay(const engine::XmlNode& row);

}  // namespace Orvex
