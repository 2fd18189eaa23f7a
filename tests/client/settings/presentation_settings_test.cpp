#include "client/settings/presentation_settings.h"

#include <gtest/gtest.h>

#include "client/settings/live_presentation.h"
#include "engine/ui/slider.h"
#include "tests/client/settings/settings_fixture.h"

namespace zrv {
namespace {

struct PresentationSettingsTest : testing::Test, SettingsSet {
  ZrvPresentationSettings& form = screen.ui.add<ZrvPresentationSettings>(services.all, presentation);
  std::string scale_label() {
    return screen.ui.at<Label>("PresentationSettings/Settings/First/Presentation_hud_scale_setting/Value")
        ->text();
  }
};

TEST_F(PresentationSettingsTest, ActOnceTheyAreSaved) {
  EXPECT_EQ(status(), "");
  EXPECT_EQ(scale_label(), "HUD scale: 100%");
  part<Slider>("Presentation_hud_scale").set_value(1.25);
  part("Presentation_reduced_motion").activate();
  part("Presentation_quality_medium").activate();
  EXPECT_EQ(scale_label(), "HUD scale: 125%");
  EXPECT_EQ(status(), "Unsaved presentation changes.");
  EXPECT_FALSE(part("Presentation_quality_low").on());
  EXPECT_EQ(services.presentation.ui(), PresentationUi()) << "not yet";

  part("Presentation_save").activate();
  EXPECT_EQ(status(), "Presentation settings saved.");
  EXPECT_EQ(services.presentation.ui(), (PresentationUi{.hud_scale = 1.25, .reduced_motion = true}));
  ZrvPresentationPreferences next_start(files);
  ASSERT_TRUE(next_start.load());
  EXPECT_EQ(next_start.values().quality_tier, QualityTier::medium);
  EXPECT_EQ(next_start.values().ui.hud_scale, 1.25);
}

TEST_F(PresentationSettingsTest, WhateverIsOnTheFormIsStored) {
  for (Slider* slider : form.all<Slider>())
    slider->set_value((slider->range().low + slider->range().high) / 2.0);
  for (Button* button : form.all<Button>())
    if (button->name() != "Presentation_save" && button->name() != "Presentation_cancel") button->activate();
  part("Presentation_save").activate();
  EXPECT_NE(presentation.values(), PresentationValues());
  ZrvPresentationPreferences next_start(files);
  ASSERT_TRUE(next_start.load());
  EXPECT_EQ(next_start.values(), presentation.values());
}

TEST_F(PresentationSettingsTest, CancelBringsBackWhatIsStored) {
  part("Presentation_quality_low").activate();
  EXPECT_TRUE(part("Presentation_quality_low").on()) << "one of the two is always on";
  EXPECT_EQ(status(), "Unsaved presentation changes.");
  part("Presentation_captions_enabled").activate();
  part<Slider>("Presentation_hud_scale").set_value(1.5);
  part("Presentation_cancel").activate();
  EXPECT_TRUE(part("Presentation_captions_enabled").on());
  EXPECT_EQ(scale_label(), "HUD scale: 100%");
  EXPECT_EQ(status(), "Presentation changes cancelled.");
}

TEST_F(PresentationSettingsTest, AFailedSaveKeepsTheEditsAndChangesNothing) {
  part("Presentation_captions_enabled").activate();
  break_files();
  EXPECT_FALSE(form.commit());
  EXPECT_EQ(status(), "Settings could not be saved. Retry.");
  EXPECT_FALSE(part("Presentation_captions_enabled").on());
  EXPECT_TRUE(services.presentation.ui().captions_enabled);
}

}  // namespace
}  // namespace zrv
