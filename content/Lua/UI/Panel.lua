-- What the scripts of panels do with the parts of a template. `path` leads from `object` to the part; without one it is
-- the object itself.
Panel = {}

function Panel.Part(object, path) return path and assert(object.node:Find(path), path).object or object end

-- `colour` is a name of the palette.
function Panel.Text(object, path, words, colour)
    local text = Panel.Part(object, path):GetComponent('Text')
    text.text = words
    if colour then text.color = Palette.Find(colour) end
end

-- The words in that colour, for a part of a text.
function Panel.Coloured(words, colour)
    local is = Palette.Find(colour)
    return ('<color=#%02X%02X%02X>%s</color>'):format(math.floor(is.r * 255 + 0.5), math.floor(is.g * 255 + 0.5),
                                                      math.floor(is.b * 255 + 0.5), words)
end

-- "1,216"
function Panel.Number(number)
    local text, count = ('%d'):format(number), 1
    while count > 0 do text, count = text:gsub('^(-?%d+)(%d%d%d)', '%1,%2') end
    return text
end

-- The same for a narrow place: from a million on in ten thousands, from a thousand millions on in millions. A slot has
-- room for six letters: there each begins sooner.
function Panel.ShortNumber(number, isInSlot)
    if number < (isInSlot and 100000 or 1000000) then return Panel.Number(number) end
    if number < (isInSlot and 10000000 or 1000000000) then return Common.GetDoc(4, ('%d'):format(number // 10000)) end
    local millions = number // 1000000
    return (Common.GetDoc(5, ('%d&%02d'):format(millions // 100, millions % 100)):gsub('^0+(%d)', '%1'))
end

-- `sprite` is "Atlas:name", or the name alone for the picture of an item; without one nothing is shown.
function Panel.Icon(object, path, sprite)
    local part = Panel.Part(object, path)
    part:SetActive(sprite ~= nil)
    if not sprite then return end
    if not sprite:find(':') then sprite = 'ItemIco:' .. sprite end
    part:GetComponent('Image').sprite = Orvex.AtlasManager.Instance:GetSprite(sprite)
end

-- How full a `Bar` is, from 0 to 1, and what stands on it.
function Panel.Bar(object, path, share, words)
    local bar = Panel.Part(object, path)
    Panel.Part(bar, 'Fill'):GetComponent('Image').fillAmount = share
    if words then Panel.Text(bar, 'Label', words) end
end

-- Clicks that have asked the server, by the events that bring the answer. Until then no click with one of these events
-- does anything, wherever it is bound, and the button fades once that takes long.
local patience, longest = 0.3, 15  -- seconds; some requests are never answered
local waits, faded = {}, {}        -- `faded` has buttons, and whether they are on otherwise
local asking                       -- the click that is being done

local function EndWait(click)
    if not click then return end
    for _, event in ipairs(click.answers) do waits[event] = nil end
    for _, timer in ipairs(click.timers) do timer:Kill(false) end
    local isOn = faded[click.button]
    if isOn == nil then return end
    faded[click.button] = nil
    pcall(Panel.Enable, click.button, nil, isOn)  -- its panel may be gone
end

function Panel.EndWaits()
    for _, click in pairs(waits) do EndWait(click) end
end
-- A tip does so, too: refusals are often told by one alone. What a click says at once is no answer of the server's.
function Panel.OnTip()
    if not asking then Panel.EndWaits() end
end
-- A new link, another map, another role: nothing comes to what was asked before.
for _, event in ipairs {'GE_OBJ_CLEAR', 'GE_BEGIN_LOADSCENE', 'GE_CLEANUP_USER_DATA'} do
    Common.Hear(event, Panel.EndWaits)
end

local function Wait(click)
    for _, event in ipairs(click.answers) do
        EndWait(waits[event])
        waits[event] = click
    end
    click.timers = {Tween.Wait(longest):OnDone(function() EndWait(click) end)}
    local button = click.button
    click.timers[2] = button and Tween.Wait(patience):SetOwner(button):OnDone(function()
        local part = button:GetComponent('Button')
        faded[button], part.enabled = part.enabled, false
    end)
end

local function Do(click, call)
    local net, outer = Orvex.CoreEntry.netMgr, asking
    local index = net.PackHeaderIndex
    asking = click
    local isFine, problem = pcall(call)
    asking = outer
    if net.PackHeaderIndex ~= index then Wait(click) end
    if not isFine then error(problem, 0) end
end

-- For what a click does only once a question is answered: it waits like the click.
function Panel.Later(call)
    local click = asking
    return click and call and function() Do(click, call) end or call
end

-- Does what a click does that may ask the server, unless one of the answers is still awaited.
local heard = {}
function Panel.Ask(call, answers, button)
    for _, event in ipairs(answers) do
        if waits[event] then return end
        if not heard[event] then Common.Hear(event, function() EndWait(waits[event]) end) end
        heard[event] = true
    end
    Do({answers = answers, button = button}, call)
end

local function Bind(clicks, call, answers, button)
    clicks:AddListener(answers and function() Panel.Ask(call, answers, button) end or call)
end

-- A click that asks the server names the events that bring the answer: a second tap before it does nothing.
function Panel.Click(object, path, call, answers)
    local part = Panel.Part(object, path)
    Bind(part:GetComponent('Button').onClick, call, answers, part)
end

-- For a part that is used again and again: what a click did before is gone, but not its sound. Without `call` it does
-- nothing.
function Panel.OnlyClick(object, path, call, answers)
    local part = Panel.Part(object, path)
    local clicks, sound = part:GetComponent('Button').onClick, part:GetComponent('Orvex.UIClickSound')
    clicks:RemoveAllListeners()
    if sound then clicks:AddListener(function() sound:OnSoundClick() end) end
    if call then Bind(clicks, call, answers) end
end

-- A button that is off can't be pressed, and fades.
function Panel.Enable(object, path, isOn)
    local part = Panel.Part(object, path)
    if faded[part] == nil then part:GetComponent('Button').enabled = isOn else faded[part] = isOn end
end

-- `call` gets the event until `self`, the script's own, is gone.
function Panel.Hear(self, event, call)
    self:Hear(Orvex.GameEvent[event], function(_, parameter) call(parameter) end)
end

-- Opens a panel or dialog, and gives what its script defines.
function Panel.Open(name) return Orvex.MainPanelMgr.Instance:Open(name):GetEnvTable() end

-- Asks before the role pays so much gold, or says that it lacks them. `question` has words of its own.
function Panel.Buy(title, price, call, question)
    if Orvex.PlayerData.Instance.UnbindGold < price then
        return Common.ShowTips(Common.GetDoc(10821, Panel.Number(price)))
    end
    Common.ShowTipDlg(title, question or Common.GetDoc(10820, Panel.Number(price)), call, nil, Common.GetDoc(2),
                      Common.GetDoc(3))
end

-- Fills a `Money`, now and with each change until `self`, the script's own, is gone.
function Panel.Money(self, money)
    local role = Orvex.PlayerData.Instance
    local function Show()
        Panel.Text(money, 'Gold/Label', Panel.ShortNumber(role.UnbindGold))
        Panel.Text(money, 'Diamonds/Label', Panel.ShortNumber(role.UnbindMoney))
    end
    Panel.Hear(self, 'GE_PLAYER_CURRENCY', Show)
    Show()
end

-- A copy of the template below an element, on its layer: without that the interface's camera wouldn't draw it.
function Panel.Add(template, holder)
    local part = SceneObject.Instantiate(Orvex.CoreEntry.gResLoader:LoadResource(template), holder.node)
    CommonTools.SetLayer(part, holder.layer)
    return part
end

-- One copy of the holder's first part for each item; `show` gets the copy, the item and its number.
function Panel.Fill(holder, items, show)
    local node = holder.node
    for i, item in ipairs(items) do
        local part = i <= node.childCount and node:GetChild(i - 1).object or
                     SceneObject.Instantiate(node:GetChild(0).object, node)
        part:SetActive(true)
        show(part, item, i)
    end
    for i = #items + 1, node.childCount do node:GetChild(i - 1).object:SetActive(false) end
end

local turns = 0  -- how often the player has chosen another tab

-- Fills a `List`, `TallList` or `Grid`, as often as items are given to the function that this answers with; without any
-- it shows the present ones again. It stays where it is, but for the first time after another tab was chosen. `show`
-- gets each row or slot that comes into sight, its item and its number; `empty` is said when there are none. With
-- `choose` a tap chooses a row, which `choose` gets like `show`; the second argument of the answer chooses one from the
-- start, or none when it is false. `answers` are those of a choice that asks the server, as for `Panel.Click`.
function Panel.List(list, show, empty, choose, answers)
    local view, content = list:GetComponent('ScrollView'), Panel.Part(list, 'Viewport/Content')
    local table = content:GetComponent('Orvex.ReuseTable')
    local items, rows, chosen, seen = {}, {}, nil, turns

    local function Mark(i)
        local row = rows[i]
        if row and row.name == tostring(i) then Panel.Choose(row, i == chosen) end
    end
    local function Choose(i)
        local last = chosen
        chosen = i
        if last then Mark(last) end
        Mark(i)
        choose(items[i], i)
    end

    table:AddItemUpdateListener(function(index, part)
        local i, row = index + 1, part.object
        row.name, rows[i] = tostring(i), row  -- it shows others later
        show(row, items[i], i)
        if not choose then return end
        Mark(i)
        Panel.OnlyClick(row, nil, function() Choose(i) end, answers)
    end)

    local function SetCount(count)
        local place = content.node.anchoredPosition
        table.Count = count  -- it begins at the top
        if seen ~= turns then return end
        local last = math.max(0, content.node.size.y - view.viewportSize.y)
        content.node.anchoredPosition = {x = place.x, y = math.min(place.y, last)}
        view.onValueChanged:Invoke(view.normalizedPosition)
    end

    Panel.Text(list, 'Empty', empty or '')
    return function(new, first)
        if not new then return table:RefreshAllItem() end
        if first == false then chosen = nil end
        local stays = #new == #items and seen == turns
        items = new
        if stays then table:RefreshAllItem() else SetCount(#new) end
        seen = turns
        Panel.Part(list, 'Empty'):SetActive(#new == 0)
        if first and items[first] then Choose(first) end
    end
end

function Panel.Choose(row, isChosen) Panel.Part(row, 'On'):GetComponent('Image').enabled = isChosen end

-- Of the holder's tabs one is on. `show` gets its number, also for the one that the answer is called with.
function Panel.Tabs(holder, show)
    local isBusy = false
    local function Choose(chosen)
        isBusy = true
        for i = 1, holder.node.childCount do
            holder.node:GetChild(i - 1).object:GetComponent('Toggle').isOn = i == chosen
        end
        isBusy = false
        turns = turns + 1
        show(chosen)
    end
    for i = 1, holder.node.childCount do
        holder.node:GetChild(i - 1).object:GetComponent('Toggle').onValueChanged:AddListener(function()
            if not isBusy then Choose(i) end
        end)
    end
    return Choose
end

-- What a `Slot` shows: icon, quality, count, and whether it is locked, better than what is worn, chosen, new or closed.
function Panel.Slot(slot, item)
    item = item or {}
    Panel.Icon(slot, 'Icon', item.icon)
    Panel.Text(slot, 'Count', item.count and Panel.ShortNumber(item.count, true) or '')
    local colour = (item.quality or 0) > 0 and 'quality' .. item.quality or 'slotEdge'
    Panel.Part(slot, 'Edge'):GetComponent('Image').color = Palette.Find(colour)
    Panel.Part(slot, 'Lock'):SetActive(item.locked == true)
    Panel.Part(slot, 'Better'):SetActive(item.better == true)
    Panel.Part(slot, 'Chosen'):SetActive(item.chosen == true)
    Panel.Part(slot, 'RedMark'):SetActive(item.new == true)
    Panel.Part(slot, 'Closed'):SetActive(item.closed == true)
end

-- What a `Heading` says: the thing as a slot shows it, its name and a note.
function Panel.Heading(object, path, item, name, note)
    local heading = Panel.Part(object, path)
    Panel.Slot(Panel.Part(heading, 'Slot'), item)
    Panel.Text(heading, 'Label', name, (item.quality or 0) > 0 and 'quality' .. item.quality or 'text')
    Panel.Text(heading, 'Note', note)
end

-- `Figures`, each {name, value, change}; a change with a plus is for the better, with a minus for the worse.
function Panel.Figures(object, path, all)
    Panel.Fill(Panel.Part(object, path), all, function(figure, it)
        Panel.Text(figure, 'Label', it[1])
        Panel.Text(figure, 'Value', it[2])
        local change = it[3] or ''
        Panel.Text(figure, 'Change', change, change:find('^-') and 'worse' or change:find('^+') and 'better' or 'text')
    end)
end

-- The raw image of a part shows what the camera of a preview's rig draws.
function Panel.Picture(part, rig)
    local image = part:GetComponent('RawImage')
    image.texture = rig:GetComponentInChildren('Camera').target
    image.material = Orvex.AtlasManager.Instance.RTMaterial
    image.enabled = true
end

-- A tap on a part that can be dragged, too: the end of a drag is none.
function Panel.Tap(part, call)
    local fingers, isDragged = Orvex.UIEventListener.Get(part), false
    fingers.onPointerDown = function() isDragged = false end
    fingers.onDragBegin = function() isDragged = true end
    fingers.onPointerClick = function()
        if not isDragged then call() end
    end
end

-- For a part that works only while its panel is open: `open` and `close` are called in turn. `self` is the script's.
function Panel.Follow(self, open, close)
    local node, isOpen = self.object.node, false
    while not node.object:GetComponent('Orvex.PanelBase') do node = node.parent end
    local panel = node.object:GetComponent('Orvex.PanelBase')
    local function Bind(event, turns, call)
        Panel.Hear(self, event, function(which)
            if which.stringParameter ~= panel.PanelName or isOpen == turns then return end
            isOpen = turns
            call()
        end)
    end
    Bind('GE_UI_OPEN', true, open)
    Bind('GE_UI_CLOSE', false, close)
end

-- A panel whose button shows a red mark while `has` says so; asked anew at each of the events.
Panel.news = {}
function Panel.News(name, has, ...) Panel.news[name] = {has = has, events = {...}} end

-- The client asks for the motions of the interface by number: 1 opens a dialog, 20 brings a panel's tabs.
local motions = {[1] = 'UI/Prefabs/Motion/PopUp', [20] = 'UI/Prefabs/Motion/SlideIn'}
function GetAnimationCfg(type) return motions[type] end

-- Panels that nobody has wanted for long go, one at a time.
local looked = 0
ModelManager:AddUpdate(function()
    local now = os.time()
    if now == looked then return end
    looked = now
    Orvex.MainPanelMgr.Instance:CheckDestroyMemery()
end)
