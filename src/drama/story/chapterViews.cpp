#include "drama/story/chapterViews.h"

#include "base/client.h"
#include "base/extension/snapshot.h"
#include "combat/battle/frame/frames.h"
#include "feature/growth/lineUp.h"
#include "feature/item/itemIcon.h"
#include "record/item/reward.h"
#include "record/storyRow.h"
#include "record/userMgr.h"
#include "screen/view/views.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"

namespace {

double PowerOfHero() { return UserMgr().Hero() ? UserMgr().Hero()->GetFighting() : 0; }

// He can go all the same.
void WarnOfWeakness(clsCompBaseUI& panel, const StoryGroup& group) {
  const clsCompBaseUI& warning = panel.SetPart("Frame"_n, "drama/tooWeak");
  FillChapter(warning, group);
  warning.OnClick("GoBtn"_n, [id = group.ChapterId] { BeginChapter(id); });
  warning.OnClick("TrainBtn"_n, [node = panel.GetUiParent()] {
    node->RemoveFromParent();
    ShowMercenarynewView();
  });
}

// The moment of it that a device has kept, if there is one.
void ShowSnapshot(Node& holder, int chapter) {
  holder.RemoveAllChild();
  const auto file = snapshot().GetStageSnapshotFile(chapter);
  if (!file) return;
  const Hold<Sprite> picture =
      resMgr().CreateSpriteByPath(file->substr(host().files.WritableDir().size()));
  picture->SetSize(240, 160);
  holder.AddChild(picture);
}

}  // namespace

void FillChapter(const clsCompBaseUI& view, const StoryGroup& group) {
  const double power = PowerOfHero();
  const char* const mark = power < group.RecomFighting ? "#ccc3d3d" : "";
  view.FillTexts(Table{{"ChapterId", group.ChapterId},
                       {"Title", group.title},
                       {"Summary", group.Summary},
                       {"RecomFighting", group.RecomFighting},
                       {"Fighting", mark + Value(power).ToText()}});
  if (const Ref<Node> holder = view.GetCompsByName("Snapshot"_n)) {
    ShowSnapshot(*holder, group.ChapterId);
  }
  int place = 0;
  for (const Reward& reward : GetRewardListByBonusId(group.Bonus.Key())) {
    const Ref<Node> panel = view.GetCompsByName(Numbered("IconPanel", ++place));
    if (!panel) return;
    panel->RemoveAllChild();
    clsItemIcon icon(panel, reward);
    icon.ShowIcon();
    icon.CreateHoverTips();
  }
}

std::unique_ptr<clsComp2D> NewArmingReadyPanel() {
  const auto place = UserMgr().GetCurDramaId();
  const StoryGroup* const group = place ? StoryGroup::OfChapter(place->ChapterId) : nullptr;
  if (!group) return {};
  auto panel = std::make_unique<clsCompBaseUI>();
  panel->OnCreate("drama/armingReady", true);
  FillChapter(*panel, *group);
  panel->OnClick("CloseBtn"_n, [node = panel->GetUiParent()] { node->RemoveFromParent(); });
  panel->OnClick("EnterBtn"_n, [group, &panel = *panel] {
    PowerOfHero() < group->RecomFighting ? WarnOfWeakness(panel, *group)
                                         : BeginChapter(group->ChapterId);
  });
  return panel;
}
