// Particle descriptions: a folder holds "particle.pex", an XML file whose elements are the parameters of an
// Emitter, and its picture "texture.png".
#pragma once

#include "engine/value.h"

#include <string>

// The table for Emitter::make. `folder` ends with a slash: "data/particle/particleTap/". Absent, and
// reported, when there is no description.
Value loadParticles(const std::string& folder);

// Element and attribute make the name of a number: <speed value="3"/> is speed, <gravity x="0"/> gravityx,
// <startColor red="1"/> startColorRed.
Value readParticles(std::string_view pex);
