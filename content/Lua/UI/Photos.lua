-- The pictures of this machine, in place of a phone's album and camera: the player picks one and cuts out a square.
-- Injected: list, view, content, cutting, choose.
local album = Orvex.PhotoAlbum.Instance
local most = 4  -- times as large as it has to be
local scroll, zoom, fill
local isOpen = false
local size  -- of the picture, at which it just fills the square

-- What the square shows of one side, in shares: its beginning and its length.
local function Range(side)
    local length = math.min(scroll.viewportSize[side] / content.node.size[side], 1)
    return scroll.normalizedPosition[side] * (1 - length), length
end

-- What is in the middle stays there.
local function Zoom(times)
    local function Middle(side)
        local from, length = Range(side)
        return from + length / 2
    end
    local middle = {x = Middle 'x', y = Middle 'y'}
    content.node.size = {x = size.x * times, y = size.y * times}
    local function Place(side)
        local _, length = Range(side)
        return length < 1 and math.min(math.max((middle[side] - length / 2) / (1 - length), 0), 1) or 0
    end
    scroll.normalizedPosition = {x = Place 'x', y = Place 'y'}
end

local function ShowPicture(picture)
    if not isOpen then return end
    content:SetActive(picture ~= nil)
    Panel.Enable(choose, nil, picture ~= nil)
    if not picture then return Common.ShowTips(Common.GetDoc(10667)) end
    local image = content:GetComponent('Image')
    image.sprite = picture
    image:SetNativeSize()
    local own, square = content.node.size, scroll.viewportSize
    local scale = (album.isCut and math.max or math.min)(square.x / own.x, square.y / own.y)
    size = {x = own.x * scale, y = own.y * scale}
    content.node.size = size
    scroll.normalizedPosition = {x = 0.5, y = 0.5}
    zoom.value = 0
end

local function Open(_, number)
    content:SetActive(false)
    Panel.Enable(choose, nil, false)
    album:Open(number, ShowPicture)
end

-- When they were saved. Copies often have one second: the further ones of it get a number.
local function Names(times)
    local names, same = {}, 1
    for i, saved in ipairs(times) do
        same = saved == times[i - 1] and same + 1 or 1
        names[i] = os.date('%Y-%m-%d %H:%M:%S', saved) .. (same > 1 and (' (%d)'):format(same) or '')
    end
    return names
end

function Awake()
    scroll, zoom = view:GetComponent('ScrollView'), Panel.Part(cutting, 'Zoom'):GetComponent('Slider')
    fill = Panel.List(list, function(row, name) Panel.Text(row, 'Label', name) end,
                      Common.GetDoc(10668, album.folder), Open)
    zoom.onValueChanged:AddListener(function(value)
        if content.active then Zoom(1 + (most - 1) * value) end
    end)
    Panel.Click(choose, nil, function()
        local x, width = Range 'x'
        local y, height = Range 'y'
        album:Choose {x = x, y = y, width = width, height = height}
        self:Close()
    end)
end

function OnShow()
    isOpen = true
    content:SetActive(false)
    Panel.Enable(choose, nil, false)
    list:SetActive(not album.isCamera)
    cutting:SetActive(album.isCut)
    if album.isCamera then album:Photograph(ShowPicture) else fill(Names(album:Pictures()), 1) end
end

function OnHide() isOpen = false end
