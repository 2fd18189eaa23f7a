// What the people of the call-ins say: texts for their bubbles and captions, and for the build, which
// speaks each of them into Audio/Voices/<role>/<id>.ogg.
#pragma once

#include <string>
#include <string_view>

namespace zrv {

class Random;

struct VoiceLine {
  std::string_view role, id, text;
};

// clang-format off
inline constexpr VoiceLine VOICE_LINES[] = {
    {"driver", "roll_1",   "Rolling through! Hold on to your hats."},
    {"driver", "roll_2",   "Windows down and music up. Here we go."},
    {"driver", "roll_3",   "Nice and slow now. Let them enjoy the paint."},
    {"driver", "fire_1",   "Say hi to the neighbors!"},
    {"driver", "fire_2",   "Coming through! Mind your toes!"},
    {"driver", "fire_3",   "Nobody scratch my doors!"},
    {"driver", "exit_1",   "That was the tour. Please tip your driver."},
    {"driver", "exit_2",   "We are out of here! Who is hungry?"},
    {"snitch", "call_1",   "You did not hear it from me, but they are right there."},
    {"snitch", "call_2",   "Okay, okay, I am looking at them now."},
    {"snitch", "call_3",   "Check your map. And lose my number."},
    {"snitch", "theirs_1", "Heads up. Somebody just told them where you are."},
    {"homie",  "arrive_1", "We heard there was trouble. We brought more."},
    {"homie",  "arrive_2", "Parked legally and everything. Let's go."},
    {"homie",  "arrive_3", "You called? We ran out in our good shoes."},
    {"homie",  "follow_1", "Stay close to me. I have your back."},
    {"homie",  "fight_1",  "Over there! That is the one!"},
};
// clang-format on

// How captions name who speaks.
std::string speaker_label(std::string_view role);
// Any of the role's lines whose ids begin like that; null when there is none.
const VoiceLine* pick_line(std::string_view role, std::string_view prefix, Random& random);

}  // namespace zrv
