// The parts of the chart library that the app uses, and no others. A new kind of chart adds its own here.
import { PieChart } from 'echarts/charts'
import { RadarComponent } from 'echarts/components'
import { init, use } from 'echarts/core'
import { CanvasRenderer } from 'echarts/renderers'

use([PieChart, RadarComponent, CanvasRenderer])

export { init }
