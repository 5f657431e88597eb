-- Lines break between words; Chinese has no spaces there.
if Orvex.CommonSetting.Instance:GetStringValue('Language') ~= 'Chinese' then Orvex.RichLable.NoBreakingSpace = ' ' end

-- Writes a text with colours, links and pictures into a `RichText`; client/ui/widgets/RichLable.h has the markup.
-- `onLink`, if any, gets what the player taps: a link's parameter, or nothing for the words beside it.
function Panel.Rich(object, path, words, onLink)
    local label = Panel.Part(object, path):GetComponent('Orvex.RichLable')
    label.text = words
    label.OnHrefClick:RemoveAllListeners()
    if onLink then label.OnHrefClick:AddListener(onLink) end
end
